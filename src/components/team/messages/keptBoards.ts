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

/**
 * Each team's league messages as saved on the device: the list from the server, plus changes that haven't been sent
 * yet.
 */
export function keptBoards() {
  const cache = useCacheService()
  const login = useLoginService()
  const settings = useSettingsService()
  const store = openStore('messages')

  /** Id of the selected team; `undefined` if the member isn't signed in. */
  const selected = (): Id | undefined => (login.isLoggedIn() ? login.getSelectedTeam()?.id : undefined)

  /** Ids of the member's teams. The selected one comes first. */
  function teams(): Id[] {
    const all = login.getMember()?.teams?.map(({ id }) => id) ?? []
    return [selected() ?? [], all].flat()
  }

  function requireTeam(): Id {
    const team = selected()
    if (!team) throw new Error('Not logged in.')
    return team
  }

  const keyOf = (team: Id, part: Id = '') => `/messages/${team}${part && `/${part}`}`
  const urlOf = async (team: Id) =>
    `${settings.apiUrl}${await gamePath()}/team/${encodeURIComponent(team)}/messages/`

  const storedMessages = (team: Id) => cache.get<Message[]>(store, keyOf(team))
  const queueOf = (team: Id): QueuedAction[] => cache.get(store, keyOf(team, 'queue'), [])
  /** Goes up with every change. Computed values read it, so that they notice changes in the cache. */
  const version = ref(0)

  function messagesOf(team: Id): Message[] {
    void version.value
    return applyActions(storedMessages(team) ?? [], queueOf(team))
  }

  const countsOf = (team: Id) => cache.get<Counts>(store, keyOf(team, 'page'))

  /** The server's counts, corrected by changes that haven't been sent yet. */
  function correctedCountsOf(team: Id): Counts | undefined {
    const counts = countsOf(team)
    return counts && countAfter(counts, storedMessages(team) ?? [], messagesOf(team))
  }

  // ------------------------------------------------------------- changes

  /** Makes a change, and tells the app if the selected team now has another number of unread messages. */
  function change(team: Id, write: () => void): void {
    const before = correctedCountsOf(team)?.unread
    write()
    version.value++
    if (sameId(team, selected()) && correctedCountsOf(team)?.unread !== before) broadcast('event:newMessages')
  }

  /**
   * Saves the selected team's message counts. Other teams' counts are ignored, since they are requested again when
   * the member selects the team.
   */
  function writeCounts(team: Id, counts: unknown): void {
    if (!isRecord(counts) || !('unread' in counts) || !('total' in counts) || !sameId(team, selected()))
      return
    cache.set(store, keyOf(team, 'page'), { total: count(counts.total), unread: count(counts.unread) })
  }

  const writeQueue = (team: Id, queue: QueuedAction[]) =>
    cache.set(store, keyOf(team, 'queue'), queue.length ? queue : null)

  /** Changes a cached message or list without making it fresh: if it had expired, it stays expired. */
  function updateEntry(key: string, messages: Message | Message[] | undefined): void {
    const wasExpired = cache.isExpired(store, key)
    cache.set(store, key, messages)
    if (wasExpired) cache.setExpired(store, key)
  }

  const without = (team: Id, action: QueuedAction) => queueOf(team).filter((one) => !isSame(one, action))

  /**
   * The number of changes that the server has confirmed. If it goes up while a request is running, the reply may be
   * too old.
   */
  let changes = 0

  /**
   * Call this when the server has confirmed an action. It updates the cached list and removes the action from the
   * queue.
   */
  function saveConfirmed(team: Id, action: QueuedAction, page?: unknown): void {
    changes++
    change(team, () => {
      const before = storedMessages(team)
      const message = cache.get<Message>(store, keyOf(team, action.id))
      const counts = countsOf(team)
      if (before) {
        const after = applyActions(before, [action])
        updateEntry(keyOf(team), after)
        page ??= counts && countAfter(counts, before, after)
      }
      if (message) updateEntry(keyOf(team, action.id), applyActions([message], [action])[0])
      writeQueue(team, without(team, action))
      writeCounts(team, page)
    })
  }

  /** Adds one message to the cached list, for example a message that was opened from a notification. */
  function addMessage(team: Id, { content: _, ...entry }: Message): void {
    const board = storedMessages(team) ?? []
    if (board.some(({ id }) => sameId(id, entry.id))) return
    change(team, () => {
      cache.set(store, keyOf(team), [entry, ...board])
      cache.setExpired(store, keyOf(team))
    })
  }

  /** Saves a list that the server has just sent. */
  function keep(team: Id, messages: Message[], page: unknown): void {
    change(team, () => {
      cache.set(store, keyOf(team), messages)
      writeCounts(team, page ?? { total: messages.length, unread: countUnread(messages) })
    })
  }

  /** Only the reply to an action may have got lost. Lets the screens ask for the list again. */
  function markUncertain(team: Id): void {
    cache.setExpired(store, keyOf(team))
    if (sameId(team, selected())) broadcast('event:newMessages')
  }

  return {
    store,
    selected,
    teams,
    requireTeam,
    keyOf,
    urlOf,
    storedMessages,
    queueOf,
    messagesOf,
    countsOf,
    correctedCountsOf,
    keep,
    addMessage,
    keepCounts: (team: Id, counts: unknown) => change(team, () => writeCounts(team, counts)),
    /** Adds an action to the queue. */
    add: (team: Id, action: QueuedAction) =>
      change(team, () => writeQueue(team, withAction(queueOf(team), action))),
    /** Removes an action from the queue. */
    drop: (team: Id, action: QueuedAction) => change(team, () => writeQueue(team, without(team, action))),
    saveConfirmed,
    markUncertain,
    changes: () => changes,
  }
}
