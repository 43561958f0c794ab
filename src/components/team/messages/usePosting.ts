import { computed, ref } from 'vue'
import { listen } from '@/app/events'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { offerCalls } from '@/components/contact/telephone'
import { isActive, isShutOut } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { offerOperations } from '@/components/markup/operations'
import { own, type OwnText } from '@/components/markup/ownText'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { phoneLink } from '@/components/team/accessNotice'
import { useTeam } from '@/components/team/useTeam'
import { useMessagesService } from './MessagesService'

/** Tells a screen whether to show buttons for writing messages. The form checks again before it sends. */
export function usePosting() {
  const messages = useMessagesService()
  const { team } = useTeam()
  const isBarred = ref(false)

  onScreen({ entering: () => (isBarred.value = messages.isDisabled()) })
  listen('event:notify', () => (isBarred.value = !messages.isActive()))
  offerCalls(offerOperations({}))

  return {
    isBarred,
    canWrite: computed(() => !isBarred.value && !isShutOut(team.value)),
    canReply: computed(() => !isBarred.value && isActive(team.value)),
  }
}

/** Returns the reason why the member can't write for the selected team, or `undefined` if they can. */
export function postingNotice(isSending = false): { level: 'error' | 'info'; text: OwnText } | undefined {
  const messages = useMessagesService()
  const login = useLoginService()
  const way = own`<br>Please call ${phoneLink(useSettingsService().supportPhoneLabel)} to resolve.`

  if (messages.isDisabled()) return { level: 'error', text: own`Access disabled.${way}` }
  // Members who have turned off all push messages see this notice only when they try to send.
  if ((isSending || usePushNotifyService().isEnabled()) && !messages.isActive()) {
    const link = own`<a class="unbroken" href="#/member/settings/notifications">League Notifications</a>`
    return { level: 'info', text: own`${isSending ? 'You must enable' : 'Enable'} ${link} before posting.` }
  }
  if (!isShutOut(login.getSelectedTeam())) return undefined
  return { level: 'error', text: own`Access restricted.${login.isReviewer() ? '' : way}` }
}
