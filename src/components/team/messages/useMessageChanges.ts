/*
 * Passes a member's change to the messages service and handles how it ends. Both changes start
 * their request first and hand the promise to one shared function, which waits for it, records a
 * page view on success and turns a rejection into false.
 */
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { $flash } from '@/components/flash'
import { useToastService } from '@/components/notify/ToastService'
import { useMessagesService, type Message } from './MessagesService'
import { titleOf, trackMessages } from './trackMessages'

const log = logger('Messages')

/** Marks and deletes messages for a screen. If the server refuses a change, it is undone and a notice appears. */
export function useMessageChanges(teamId: string) {
  const messages = useMessagesService()

  async function follow(message: Partial<Message>, path: string, done: Promise<unknown>, otherwise: string) {
    $flash()
    try {
      await done
      trackMessages(teamId, `${message.id}/${path}`, titleOf(message))
      return true
    } catch (reason) {
      // An outdated request ends without a log entry or an error notice, and `remove` then shows
      // no toast either.
      if (reason instanceof Outdated) return false
      log.warn(`Not ${path}:`, reason)
      // The error's own message comes first; `otherwise` appears only if that is empty.
      $flash.error((reason as Error).message || otherwise)
      return false
    }
  }

  async function mark(message: Message, isRead: boolean): Promise<void> {
    const done = messages.read(message.id, isRead)
    await follow(message, isRead ? 'read' : 'unread', done, 'Unable to update message.')
  }

  async function remove(message: Partial<Message>): Promise<void> {
    const done = messages.remove(message.id!)
    const isDone = await follow(message, 'remove', done, 'Unable to delete message.')
    if (isDone) useToastService().notify('Message deleted')
  }

  return { mark, remove }
}
