import { sameId } from '@/app/readers'

/** An entry of the league's message board. */
export interface Message {
  id: number | string
  /** "N" until the member has read it. */
  read: 'Y' | 'N'
  sent: string
  from: string
  subject: string
  /** The team that sent it. */
  rteamid: number | string
  /** The text with markup. Only present when the message was loaded on its own. */
  content?: string
}

export interface Counts {
  total: number
  unread: number
}

/** A change to a message that waits to be sent. */
export interface QueuedAction {
  id: Message['id']
  action: 'read' | 'unread' | 'remove'
}

/** The messages as they look after the member's changes. Returns copies. */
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

/** Adds an action to the queue. If the same one is already waiting, removes later ones that would undo it. */
export function withAction(queue: QueuedAction[], action: QueuedAction): QueuedAction[] {
  const place = queue.findIndex((one) => isSame(one, action))
  if (place < 0) return [...queue, action]
  return queue.filter(({ id }, index) => index <= place || !sameId(id, action.id))
}

/** The server's counts, adjusted by what has changed in its list since. */
export function countAfter({ total, unread }: Counts, before: Message[], after: Message[]): Counts {
  return {
    total: Math.max(0, total + after.length - before.length),
    unread: Math.max(0, unread + countUnread(after) - countUnread(before)),
  }
}

export const countUnread = (messages: Message[]): number => messages.filter(({ read }) => read === 'N').length
