import { computed, ref, shallowRef } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { lookAgain } from '@/app/lookAgain'
import { openTapped } from '@/app/openTapped'
import { sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useAnnouncementService } from '@/components/flash/AnnouncementService'
import type { Choice } from '@/components/layout/form/choices'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { leaveWithoutTeam } from '@/components/team/leaveWithoutTeam'
import { useTeam } from '@/components/team/useTeam'
import { useMessagesService, type Message } from './MessagesService'
import { trackMessages } from './trackMessages'
import { useMessageChanges } from './useMessageChanges'
import { postingNotice, usePosting } from './usePosting'

const log = logger('MessagesCtrl')

/** The league's message board. Changes show at once and are undone if the server refuses them. */
export function MessagesCtrl() {
  const router = useRouter()
  const messages = useMessagesService()
  const { team, teamId, address, isSelected, nextMessageCheck } = useTeam()
  const { isBarred, canWrite, canReply } = usePosting()
  const changes = useMessageChanges(teamId)
  leaveWithoutTeam()

  // ------------------------------------------------------------- the list

  /**
   * When the member selects another team, `messages` already holds that team's list while this screen is still
   * closing. Keep showing the old one.
   */
  const articles = computed<Message[]>((shown) => (isSelected() ? messages.recall() : (shown ?? [])))
  const status = ref<'loading' | 'ready' | 'failed'>('loading')
  /** The teams that can get a message. */
  const recipients = shallowRef<Choice[]>([])
  /** False if there is nobody to write to. If the list can't be loaded, the form tells it and looks again. */
  const hasRecipients = ref(false)
  const isInView = useInView()

  async function load(force = false): Promise<void> {
    try {
      await messages.findByTeam(0, force)
      // If the list was never loaded and there is no connection, show an error instead of an empty list.
      status.value = messages.hasExpired() && !articles.value.length ? 'failed' : 'ready'
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('No messages:', reason)
      status.value = 'failed'
    }
  }

  async function loadRecipients(): Promise<void> {
    try {
      recipients.value = await messages.getLeagueMembers()
      hasRecipients.value = recipients.value.length > 0
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('Unknown recipients:', reason)
      hasRecipients.value = true
    }
  }

  async function doRefresh(): Promise<void> {
    $flash()
    trackMessages(teamId)
    await Promise.all([load(true), loadRecipients()])
  }

  // ------------------------------------------------------------- one message

  /** The tapped message. Its row is highlighted until the message opens. */
  const activated = ref<Message['id'] | false>(false)
  const pageOf = ({ id }: Message) => `${address}/message/${encodeURIComponent(id)}`

  function view(message: Message): void {
    activated.value = message.id
    openTapped(router, pageOf(message), () => (activated.value = false))
  }

  /** The message below a deleted one. It slides up into the free place. */
  const movesUp = ref<Message['id']>()

  function remove(message: Message): void {
    movesUp.value = articles.value[articles.value.findIndex(({ id }) => id === message.id) + 1]?.id
    void changes.remove(message)
  }

  /** The message whose menu is open. */
  const chosen = shallowRef<Message>()

  function prompt(message: Message): void {
    $flash()
    void usePushNotifyService().vibrate(5)
    if (!sameId(message.id, activated.value)) chosen.value = message
  }

  // ------------------------------------------------------------- writing

  const isWriting = ref(false)
  /** The message to reply to; `undefined` for a new one. */
  const repliedTo = shallowRef<Message>()

  function write(message?: Message): void {
    $flash()
    repliedTo.value = message
    isWriting.value = true
  }

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({
    entering() {
      activated.value = false
      if (!team.value) return
      void Promise.all([load(), loadRecipients()])
      nextMessageCheck(true)
      void messages.queue()
    },
    shown() {
      const push = usePushNotifyService()
      if (!push.isInitialized() && push.canInitialize()) {
        push.init().catch((reason) => log.debug('[INIT] Notifications:', reason))
      }
      tellAccess()
      trackMessages(teamId)
    },
    left: () => (activated.value = false),
  })
  lookAgain(() => status.value === 'failed', load)
  for (const event of ['event:newMessages', 'app:online'] as const) listen(event, () => isInView() && load())

  function tellAccess(): void {
    if (usePushNotifyService().isEnabled() && !messages.isActive()) isBarred.value = true
    const notice = postingNotice()
    if (notice) useAnnouncementService().show(notice.text, notice.level)
  }

  return {
    articles,
    status,
    retry() {
      status.value = 'loading'
      return load(true)
    },
    doRefresh,
    activated,
    pageOf,
    view,
    mark: changes.mark,
    remove,
    movesUp,
    chosen,
    prompt,
    recipients,
    canWrite: computed(() => canWrite.value && hasRecipients.value),
    canReply,
    isWriting,
    repliedTo,
    write,
  }
}
