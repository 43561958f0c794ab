import { computed } from 'vue'
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useMember } from '@/components/member/useMember'
import { useToastService } from '@/components/notify/ToastService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useAccountChangeService } from './AccountChangeService'
import { useAccountForm } from './useAccountForm'

const log = logger('MyAccountCtrl')

/** The member's account, line by line. */
export function MyAccountCtrl() {
  const login = useLoginService()
  const changes = useAccountChangeService()
  const { member, checkTeams } = useMember()
  const state = useAccountForm()

  /** The account as the member has changed it, even if the changes haven't been saved yet. */
  const account = computed(() => {
    const { firstname, lastname, email, address } = member.value ?? {}
    return { firstname, lastname, email, ...address, ...changes.fields }
  })

  const loadSubscriptions = (force = false) =>
    login.getSubscriptions(force).catch((reason) => log.info('No subscriptions:', reason))

  function track(): void {
    const id = member.value?.id
    if (id) useAnalyticsService().trackView({ location: `/myaccount/${id}/`, title: 'My Account' })
  }

  onScreen({
    entering: () => void loadSubscriptions(),
    shown() {
      changes.isWatched = true
      changes.plan()
      track()
    },
    leaving: () => (changes.isWatched = false),
  })

  async function doRefresh(): Promise<void> {
    $flash()
    try {
      await login.reload()
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('Member not loaded:', reason)
      if (!useSettingsService().online) useToastService().notify('Not connected')
      return
    }
    checkTeams()
    void loadSubscriptions(true)
    changes.plan()
    track()
  }

  return { member, account, state, doRefresh }
}
