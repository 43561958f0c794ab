import { ref } from 'vue'
import { broadcast } from '@/app/events'
import { count, isRecord, sameId } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { gamePath } from '@/components/game/gamePath'
import { useLoginService } from '@/components/login/LoginService'
import {
  applyActions,
  countAfter,
  countUnread,
  isSame,
  withAction,
  type Counts,
  type Message,
  type QueuedAction,
} from './queuedActions'

export type Id = Message['id']

export type KeptBoards = ReturnType<typeof keptBoards>

/** Each team's message board on the device: as the server sent it, with what the member has done since. */
export function keptBoards() {
  const cache = useCacheService()
  const login = useLoginService()
  const settings = useSettingsService()
  const store = openStore('messages')

  /** The selected team's id. */
  const selected = (): Id | undefined => (login.isLoggedIn() ? login.getTeam()?.id : undefined)

  function mine(): Id {
    const team = selected()
    if (!team) throw new Error('Not logged in.')
    return team
  }

  const keyOf = (team: Id, part: Id = '') => `/messages/${team}${part && `/${part}`}`
  const urlOf = async (team: Id) =>
    `${settings.apiUrl}${await gamePath()}/team/${encodeURIComponent(team)}/messages/`

  const stored = (team: Id) => cache.get<Message[]>(store, keyOf(team))
  const waiting = (team: Id): QueuedAction[] => cache.get(store, keyOf(team, 'queue'), [])
  /** Grows with every change: a template or computed value that reads a board reads it anew. */
  const version = ref(0)

  function current(team: Id): Message[] {
    void version.value
    return applyActions(stored(team) ?? [], waiting(team))
  }

  const countsOf = (team: Id) => cache.get<Counts>(store, keyOf(team, 'page'))

  /** With what waits: each message counts once, as the member has left it. */
  function totalsOf(team: Id): Counts | undefined {
    const counts = countsOf(team)
    return counts && countAfter(counts, stored(team) ?? [], current(team))
  }

  // ------------------------------------------------------------- changes

  /** Whoever shows the selected team's number of unread messages hears when it is another one. */
  function change(team: Id, write: () => void): void {
    const before = totalsOf(team)?.unread
    write()
    version.value++
    if (sameId(team, selected()) && totalsOf(team)?.unread !== before) broadcast('event:newMessages')
  }

  /** Counts of a team that is selected no more are dropped: it is counted anew when it comes back. */
  function writeCounts(team: Id, counts: unknown): void {
    if (!isRecord(counts) || !('unread' in counts) || !('total' in counts) || !sameId(team, selected()))
      return
    cache.set(store, keyOf(team, 'page'), { total: count(counts.total), unread: count(counts.unread) })
  }

  const writeQueue = (team: Id, queue: QueuedAction[]) =>
    cache.set(store, keyOf(team, 'queue'), queue.length ? queue : null)

  /** An old list doesn't become a new one by what the member does to it. */
  function rewrite(key: string, messages: Message | Message[] | undefined): void {
    const wasExpired = cache.isExpired(store, key)
    cache.set(store, key, messages)
    if (wasExpired) cache.setExpired(store, key)
  }

  const without = (team: Id, action: QueuedAction) => waiting(team).filter((one) => !isSame(one, action))

  /** Counts what the server has changed: an answer from before may not know of it. */
  let changes = 0

  /** The server has done it: what is kept follows, and the action waits no more. */
  function settle(team: Id, action: QueuedAction, page?: unknown): void {
    changes++
    change(team, () => {
      const before = stored(team)
      const message = cache.get<Message>(store, keyOf(team, action.id))
      const counts = countsOf(team)
      if (before) {
        const after = applyActions(before, [action])
        rewrite(keyOf(team), after)
        page ??= counts && countAfter(counts, before, after)
      }
      if (message) rewrite(keyOf(team, action.id), applyActions([message], [action])[0])
      writeQueue(team, without(team, action))
      writeCounts(team, page)
    })
  }

  /** One that was asked for by itself, such as the one that a notification leads to: the kept board may lack it. */
  function learn(team: Id, { content: _, ...entry }: Message): void {
    const board = stored(team) ?? []
    if (board.some(({ id }) => sameId(id, entry.id))) return
    change(team, () => {
      cache.set(store, keyOf(team), [entry, ...board])
      cache.setExpired(store, keyOf(team))
    })
  }

  /** The whole board, as it has just come. */
  function keep(team: Id, messages: Message[], page: unknown): void {
    change(team, () => {
      cache.set(store, keyOf(team), messages)
      writeCounts(team, page ?? { total: messages.length, unread: countUnread(messages) })
    })
  }

  return {
    store,
    selected,
    mine,
    keyOf,
    urlOf,
    stored,
    waiting,
    current,
    countsOf,
    totalsOf,
    keep,
    learn,
    keepCounts: (team: Id, counts: unknown) => change(team, () => writeCounts(team, counts)),
    /** Puts an action in line. */
    add: (team: Id, action: QueuedAction) =>
      change(team, () => writeQueue(team, withAction(waiting(team), action))),
    /** Takes it back. */
    drop: (team: Id, action: QueuedAction) => change(team, () => writeQueue(team, without(team, action))),
    settle,
    changes: () => changes,
  }
}
