import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { exchange, ServiceError } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import type { Id, KeptBoards } from './keptBoards'
import { isSame, type QueuedAction } from './queuedActions'

const log = logger('MessagesService')

/** The server's words, and what is said when it doesn't confirm. */
const wording = {
  read: ['read', 'Unable to update message.'],
  unread: ['unread', 'Unable to update message.'],
  remove: ['delete', 'Unable to remove message.'],
} as const

/** What stopped the queue. */
interface Trouble {
  action: QueuedAction
  reason: unknown
}

const isRefusal = (reason: unknown) => !(reason instanceof ServiceError) || reason.refused

/**
 * Marking and deleting. Each action joins its team's queue, which shows at once and outlives the app, and is sent
 * from there, one after the other.
 */
export function createMessageActions(boards: KeptBoards) {
  const settings = useSettingsService()
  const game = useGameService()

  /** False when there is nothing to do it to. What was done with a connection and failed is taken back. */
  async function act(id: Id, action: QueuedAction['action']): Promise<boolean> {
    const team = boards.selected()
    if (!team || !boards.current(team).some((message) => sameId(message.id, id))) return false
    const queued = { id, action }
    boards.add(team, queued)
    if (!settings.online) return true
    const trouble = await queue()
    const isWaiting = boards.waiting(team).some((one) => isSame(one, queued))
    // The connection may have ended meanwhile: then it waits like all that is done without one.
    if (!trouble || !settings.online || !isWaiting) return true
    // An older one that the server refuses must not hold up everything that comes after it.
    const isHeldUp = !isSame(trouble.action, queued) && isRefusal(trouble.reason)
    try {
      if (!isHeldUp) throw trouble.reason
      await send(team, queued)
    } catch (reason) {
      boards.drop(team, queued)
      throw reason
    }
    // What waited for this message before is overtaken.
    for (const one of boards.waiting(team)) if (sameId(one.id, id)) boards.drop(team, one)
    return true
  }

  let running: Promise<Trouble | undefined> | undefined

  /** Sends what waits, for the selected team. Resolves with what stopped it, if something went wrong. */
  function queue(): Promise<Trouble | undefined> {
    // It begins in a moment, so that it can't end before it is known here.
    return (running ??= Promise.resolve().then(sendWaiting))
  }

  async function sendWaiting(): Promise<Trouble | undefined> {
    let next: QueuedAction | undefined
    try {
      for (;;) {
        // Another one may have been selected since the last step.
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
