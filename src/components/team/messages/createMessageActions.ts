import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { exchange, ServiceError } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import type { Id, KeptBoards } from './keptBoards'
import { isSame, type QueuedAction } from './queuedActions'

const log = logger('MessagesService')

/** The server's confirmation, and the error text when it doesn't come. */
const wording = {
  read: ['read', 'Unable to update message.'],
  unread: ['unread', 'Unable to update message.'],
  remove: ['delete', 'Unable to remove message.'],
} as const

/** The action at which the queue stopped, and why. */
interface Trouble {
  action: QueuedAction
  reason: unknown
}

const isRefusal = (reason: unknown) => !(reason instanceof ServiceError) || reason.refused

/**
 * Marks and deletes messages. Each action joins its team's queue, shows at once and survives a restart. The queue is
 * sent one action at a time.
 */
export function createMessageActions(boards: KeptBoards) {
  const settings = useSettingsService()
  const game = useGameService()

  /** Returns false when there is nothing to change. If the server refuses the action, it is undone. */
  async function act(id: Id, action: QueuedAction['action']): Promise<boolean> {
    const team = boards.selected()
    if (!team || !boards.current(team).some((message) => sameId(message.id, id))) return false
    const queued = { id, action }
    boards.add(team, queued)
    if (!settings.online) return true
    const trouble = await queue()
    const isWaiting = boards.waiting(team).some((one) => isSame(one, queued))
    // Without a connection the action waits in the queue.
    if (!trouble || !settings.online || !isWaiting) return true
    // The server refuses an older action. Send this one directly, so that the older one doesn't block it.
    const isHeldUp = !isSame(trouble.action, queued) && isRefusal(trouble.reason)
    try {
      if (!isHeldUp) throw trouble.reason
      await send(team, queued)
    } catch (reason) {
      boards.drop(team, queued)
      throw reason
    }
    // Earlier actions on this message no longer matter.
    for (const one of boards.waiting(team)) if (sameId(one.id, id)) boards.drop(team, one)
    return true
  }

  let running: Promise<Trouble | undefined> | undefined

  /** Sends the selected team's queue. Resolves with what stopped it, if anything did. */
  function queue(): Promise<Trouble | undefined> {
    // Start in the next tick, so that `running` is set before the queue can finish.
    return (running ??= Promise.resolve().then(sendWaiting))
  }

  async function sendWaiting(): Promise<Trouble | undefined> {
    let next: QueuedAction | undefined
    try {
      for (;;) {
        // The member may have selected another team since the last step.
        const team = boards.selected()
        next = team ? boards.waiting(team)[0] : undefined
        if (!team || !next || settings.paused || !settings.online || !game.getDetails().url) return undefined
        if (!(next.action in wording) || isGone(team, next.id)) boards.drop(team, next)
        else await send(team, next)
      }
    } catch (reason) {
      log.warn('Message actions still wait:', reason)
      return { action: next!, reason }
    } finally {
      running = undefined
    }
  }

  const isGone = (team: Id, id: Id) =>
    boards.stored(team)?.every((message) => !sameId(message.id, id)) ?? false

  async function send(team: Id, queued: QueuedAction): Promise<void> {
    const [action, missing] = wording[queued.action]
    const { message, page } = await exchange({
      action: 'POST',
      url: (await boards.urlOf(team)) + action,
      data: { id: queued.id, game: game.getDetails().id, teamid: team, action },
      missing,
    })
    if (!message) throw new Error(missing)
    boards.settle(team, queued, page)
  }

  return {
    read: (id: Id, isRead = true) => act(id, isRead ? 'read' : 'unread'),
    remove: (id: Id) => act(id, 'remove'),
    queue,
  }
}
