import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { exchange, isUnreachable } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import type { Id, KeptBoards } from './keptBoards'
import { isSame, type QueuedAction } from './queuedActions'

const log = logger('MessagesService')

/** For each action: its name on the server, and the error text if the server doesn't confirm it. */
const wording = {
  read: ['read', 'Unable to update message.'],
  unread: ['unread', 'Unable to update message.'],
  remove: ['delete', 'Unable to remove message.'],
} as const

/** The first action in a team's queue that couldn't be sent, and the error. Later actions wait behind it. */
interface Trouble {
  team: Id
  action: QueuedAction
  reason: unknown
}

/**
 * Marks and deletes messages. Each action shows at once and waits in its team's queue until the server has confirmed
 * it. The queues survive a restart of the app and a sign-out: they are sent once the member is signed in again.
 */
export function createMessageActions(boards: KeptBoards) {
  const settings = useSettingsService()
  const game = useGameService()

  /**
   * Does an action. Returns false if the message doesn't exist. If the server refuses, the action is undone and this
   * rejects.
   */
  async function act(id: Id, action: QueuedAction['action']): Promise<boolean> {
    const team = boards.selected()
    if (!team || !boards.messagesOf(team).some((message) => sameId(message.id, id))) return false
    const queued = { id, action }
    boards.add(team, queued)
    if (!settings.online) return true
    const trouble = (await queue()).find((one) => sameId(one.team, team))
    const isWaiting = boards.queueOf(team).some((one) => isSame(one, queued))
    // The action was sent, or it stays in the queue until there is a connection.
    if (!trouble || !settings.online || !isWaiting) return true
    // The server refuses an older action, which blocks the queue. Send the new one directly.
    const isHeldUp = !isSame(trouble.action, queued) && !isUnreachable(trouble.reason)
    try {
      if (!isHeldUp) throw trouble.reason
      await send(team, queued)
    } catch (reason) {
      boards.drop(team, queued)
      if (isUnreachable(reason)) boards.markUncertain(team)
      throw reason
    }
    // This newest action replaces earlier ones for the same message.
    for (const one of boards.queueOf(team)) if (sameId(one.id, id)) boards.drop(team, one)
    return true
  }

  let running: Promise<Trouble[]> | undefined

  /** Sends the waiting actions of all the member's teams. Resolves with those that failed. */
  function queue(): Promise<Trouble[]> {
    // `sendWaiting` may end at once. Start it a moment later, so that `running` is set before it ends.
    return (running ??= Promise.resolve().then(sendWaiting))
  }

  async function sendWaiting(): Promise<Trouble[]> {
    const failed: Trouble[] = []
    const hasFailed = (team: Id) => failed.some((one) => sameId(one.team, team))
    while (!settings.paused && settings.online && game.getDetails().url) {
      // Look again each time, since actions are added meanwhile, and another member may have signed in.
      const team = boards.teams().find((id) => !hasFailed(id) && boards.queueOf(id).length)
      if (!team) break
      const action = boards.queueOf(team)[0]!
      try {
        if (!(action.action in wording) || isGone(team, action.id)) boards.drop(team, action)
        else await send(team, action)
      } catch (reason) {
        log.warn('Message actions still wait:', reason)
        failed.push({ team, action, reason })
      }
    }
    running = undefined
    return failed
  }

  const isGone = (team: Id, id: Id) =>
    boards.storedMessages(team)?.every((message) => !sameId(message.id, id)) ?? false

  async function send(team: Id, queued: QueuedAction): Promise<void> {
    const [action, missing] = wording[queued.action]
    const { message, page } = await exchange({
      action: 'POST',
      url: (await boards.urlOf(team)) + action,
      data: { id: queued.id, game: game.getDetails().id, teamid: team, action },
    })
    if (!message) throw new Error(missing)
    boards.saveConfirmed(team, queued, page)
  }

  return {
    read: (id: Id, isRead = true) => act(id, isRead ? 'read' : 'unread'),
    remove: (id: Id) => act(id, 'remove'),
    queue,
  }
}
