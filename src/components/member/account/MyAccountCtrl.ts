/*
 * Keeps the account page in step with the server and with changes that are still waiting. Entering
 * the screen reloads the member; once it is shown, the change service is marked as watched and
 * asked to plan. A failed reload is remembered and repeated when the connection returns, but only
 * while the screen is watched. A refresh by hand goes through the same loading, and plans and
 * tracks only if that succeeds.
 */
import { computed } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useMember } from '@/components/member/useMember'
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

  function track(): void {
    const id = member.value?.id
    if (id) useAnalyticsService().trackView({ location: `/myaccount/${id}/`, title: 'My Account' })
  }

  onScreen({
    entering: () => void load(),
    shown() {
      changes.isWatched = true
      changes.plan()
      track()
    },
    leaving: () => (changes.isWatched = false),
  })

  let hasFailed = false
  listen('app:online', () => hasFailed && changes.isWatched && void load())

  /** The member may have changed the account on another device. Returns false if it can't be loaded. */
  async function load(): Promise<boolean> {
    try {
      await login.reload()
      hasFailed = false
    } catch (reason) {
      hasFailed = true
      // An `Outdated` error isn't logged, but it still counts as a failure and is tried again
      // later.
      if (!(reason instanceof Outdated)) log.warn('Member not loaded:', reason)
      return false
    }
    checkTeams()
    // Not awaited, so a failure here neither delays the load nor turns it into a failed one.
    login.getSubscriptions(true).catch((reason) => log.info('No subscriptions:', reason))
    return true
  }

  async function doRefresh(): Promise<void> {
    $flash()
    if (!(await load())) return
    changes.plan()
    track()
  }

  return { member, account: computed(() => changes.account), state, doRefresh }
}
