/*
 * Drives the screen of a single message. Entering the screen starts a load, whose outcome sets
 * `status`, and `status` decides what happens next. A failed load is repeated through `lookAgain`,
 * while a missing message leads back to the list once a notice is cleaned up. Deleting goes back
 * to the list without waiting for the server.
 */
import { computed, ref, shallowRef } from 'vue'
import { useGoUp } from '@/app/back'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { lookAgain } from '@/app/lookAgain'
import { Outdated, ServiceError } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { hideTabs } from '@/components/layout/useTabs'
import { leaveWithoutTeam } from '@/components/team/leaveWithoutTeam'
import { useTeam } from '@/components/team/useTeam'
import { useMessagesService, type Message } from './MessagesService'
import { titleOf, trackMessages } from './trackMessages'
import { useMessageChanges } from './useMessageChanges'
import { usePosting } from './usePosting'

const log = logger('MessageDetailCtrl')

/** Shows one message. Until its text has loaded, the subject and sender come from the list. */
export function MessageDetailCtrl() {
  const messages = useMessagesService()
  const id = usePlace().params.messageId!
  const { team, teamId, address } = useTeam()
  leaveWithoutTeam()
  const { canReply } = usePosting()
  const board = `${address}/messages`
  const goUp = useGoUp()
  const { remove } = useMessageChanges(teamId)
  hideTabs()

  const article = shallowRef<Partial<Message>>(messages.recallMessage(id))
  const status = ref<'loading' | 'ready' | 'failed' | 'missing'>('loading')
  const isInView = useInView()

  async function load(force = false): Promise<void> {
    try {
      article.value = await messages.findMessage(id, force)
      status.value = 'ready'
      // The reply may come after the member has left the screen, so a message is tracked only
      // while it is in view.
      if (isInView()) trackMessages(teamId, `${id}/`, titleOf(article.value))
    } catch (reason) {
      // An `Outdated` failure changes neither the article nor the status, and shows no notice.
      if (reason instanceof Outdated) return
      log.warn('No message:', reason)
      article.value = {}
      // Only an answer tells that the message doesn't exist.
      status.value = reason instanceof ServiceError ? 'failed' : 'missing'
      if (isInView() && status.value === 'missing') $flash.error('Message not found.')
    }
  }

  function start(): Promise<void> {
    // A message that has already loaded stays visible while `load` runs again. After any other
    // outcome the screen starts over with what the list knows.
    if (status.value !== 'ready') {
      status.value = 'loading'
      article.value = messages.recallMessage(id)
    }
    return load()
  }

  /**
   * Deletes the message. It disappears from the list at once. If the server refuses, it comes back with an error
   * notice.
   */
  function deleteMessage(): void {
    void remove(article.value)
    goUp(board)
  }

  onScreen({ entering: () => void (team.value && start()) })
  lookAgain(() => status.value === 'failed', load)
  listen('flash:cleanup', () => isInView() && status.value === 'missing' && goUp(board))

  const isWriting = ref(false)

  return {
    article,
    status,
    board,
    retry: start,
    // Unlike `retry`, this passes `force` and leaves `status` alone, so the message stays on
    // screen during the refresh.
    doRefresh: () => load(true),
    deleteMessage,
    canReply: computed(() => canReply.value && !!article.value.from),
    isWriting,
    reply() {
      $flash()
      isWriting.value = true
    },
  }
}
