import { sameId } from '@/app/readers'

/** A message of the league. */
export interface Message {
  id: number | string
  /** "N" until the member has read it. */
  read: 'Y' | 'N'
  sent: string
  from: string
  subject: string
  /** Id of the team that sent the message. */
  rteamid: number | string
  /** The text, with markup. Missing in the list; it is loaded with the single message. */
  content?: string
}

export interface Counts {
  total: number
  unread: number
}

/** An action on a message that hasn't been sent to the server yet. */
export interface QueuedAction {
  id: Message['id']
  action: 'read' | 'unread' | 'remove'
}

/** Returns copies of the messages with these actions applied. */
export function applyActions(messages: Message[], queue: QueuedAction[]): Message[] {
  return messages.flatMap((message) => {
    const actions = queue.filter(({ id }) => sameId(id, message.id)).map(({ action }) => action)
    if (actions.includes('remove')) return []
    const last = actions.at(-1)
    return last ? { ...message, read: last === 'read' ? 'Y' : 'N' } : message
  })
}

export const isSame = (one: QueuedAction, other: QueuedAction): boolean =>
  one.action === other.action && sameId(one.id, other.id)

/**
 * Adds an action to the queue. If the same action already waits there, it only removes later ones that would undo it.
 */
export function withAction(queue: QueuedAction[], action: QueuedAction): QueuedAction[] {
  const place = queue.findIndex((one) => isSame(one, action))
  if (place < 0) return [...queue, action]
  return queue.filter(({ id }, index) => index <= place || !sameId(id, action.id))
}

/** Corrects the server's message counts by the difference between two versions of the list. */
export function countAfter({ total, unread }: Counts, before: Message[], after: Message[]): Counts {
  return {
    total: Math.max(0, total + after.length - before.length),
    unread: Math.max(0, unread + countUnread(after) - countUnread(before)),
  }
}

export const countUnread = (messages: Message[]): number => messages.filter(({ read }) => read === 'N').length
