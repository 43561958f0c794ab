import { defineStore } from 'pinia'
import { broadcast, listen } from '@/app/events'
import { count, isRecord, list, sameId } from '@/app/readers'
import { ask, exchange, ServiceError, share, type Reply } from '@/app/request'
import { gamePath } from '@/components/game/gamePath'
import { useLoginService } from '@/components/login/LoginService'
import { useCacheService } from '@/components/settings/CacheService'
import { openStore } from '@/components/settings/openStore'
import { useSettingsService } from '@/components/settings/SettingsService'
import {
  applyActions,
  countAfter,
  countUnread,
  type Counts,
  type Message,
  type QueuedAction,
} from './queuedActions'

export type { Counts, Message }

type Id = number | string

/** Messages on a page. The server sends the whole board at once. */
const PAGE = 20

/** There is no board, and so nothing on it: the team has no league yet, or nobody to talk to. */
const NO_BOARD = ['not been assigned', 'not yet been assigned', 'no other teams']
const NO_MESSAGE = ['not yet been assigned', 'no teams', 'not found']
const MISSING = 'Message not found.'

/** The message board of the selected team's league. */
export const useMessagesService = defineStore('MessagesService', () => {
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
  const board = async (team: Id) =>
    `${settings.apiUrl}${await gamePath()}/team/${encodeURIComponent(team)}/messages/`

  /** As the server sent them, and as the member has left them while offline. */
  const stored = (team: Id): Message[] => cache.get(store, keyOf(team), [])
  const current = (team: Id, messages = stored(team)): Message[] =>
    applyActions(messages, cache.get<QueuedAction[]>(store, keyOf(team, 'queue'), []))

  // ------------------------------------------------------------- the board

  /** Messages of a page. With `force`, even when it is false or 0, all up to the end of that page. */
  async function findByTeam(page: Id = 0, force?: boolean | 0): Promise<Message[]> {
    const team = mine()
    const start = force === undefined ? count(page) * PAGE : 0
    const cut = (messages: Message[]) => messages.slice(start, (count(page) + 1) * PAGE)
    const held = cut(current(team))
    const isStale = cache.isExpired(store, keyOf(team))
    const isOther = !isStale && isOutOfStep(team)
    if (!force && !(settings.online && (isStale || isOther || !held.length))) return held
    try {
      // Whoever asks meanwhile, for whichever page, cuts his own from the same answer.
      const id = `messages|${settings.get('authid')}|${team}`
      return cut(current(team, await share(id, () => load(team, !!force || isOther))))
    } catch (reason) {
      if (held.length && reason instanceof ServiceError && !reason.refused) return held
      throw reason
    }
  }

  /** The counts tell of messages that the list lacks. */
  function isOutOfStep(team: Id): boolean {
    const total = countsOf(team)?.total
    return !!total && total !== stored(team).length
  }

  async function load(team: Id, force: boolean): Promise<Message[]> {
    const data = { limit: PAGE, ...(force && { _: Date.now() }) }
    const reply = await exchange({ url: await board(team), data, nothing: NO_BOARD })
    const messages = list(reply.messages as Message[])
    cache.set(store, keyOf(team), messages)
    takeCounts(team, reply.page ?? { total: messages.length, unread: countUnread(messages) })
    return messages
  }

  async function findMessage(id: Id, force = false): Promise<Message> {
    const team = mine()
    return ask({
      store,
      key: keyOf(team, id),
      force,
      url: (await board(team)) + encodeURIComponent(id),
      data: force ? { _: Date.now() } : {},
      nothing: NO_MESSAGE,
      missing: MISSING,
      offline: MISSING,
      read: (reply) => readMessage(team, id, reply),
    })
  }

  /** To ask for a message is to read it: the server notes that by itself. */
  function readMessage(team: Id, id: Id, { message, page }: Reply): Message {
    takeCounts(team, page)
    if (!message) throw new Error(MISSING)
    const messages = stored(team)
    const entry = messages.find((one) => sameId(one.id, id))
    if (entry?.read === 'N') {
      entry.read = 'Y'
      cache.set(store, keyOf(team), messages)
    }
    return message as Message
  }

  // ------------------------------------------------------------- the counts

  const countsOf = (team: Id) => cache.get<Counts>(store, keyOf(team, 'page'))

  /** Counts of a team that is selected no more would show on another one's tab. */
  function takeCounts(team: Id, counts: unknown): void {
    if (sameId(team, selected())) setTotals(counts)
  }

  /** Takes over the selected team's counts, which come with many replies. */
  function setTotals(counts: unknown): void {
    const team = selected()
    if (!team || !isRecord(counts) || !('unread' in counts) || !('total' in counts)) return
    const before = countsOf(team)
    const news: Counts = { total: count(counts.total), unread: count(counts.unread) }
    cache.set(store, keyOf(team, 'page'), news)
    if (before?.unread !== news.unread) broadcast('event:newMessages')
  }

  /** Asks for the counts alone, the selected team's or another one's. */
  async function updateTotals(team: Id | undefined = selected()): Promise<Counts> {
    if (!login.isLoggedIn() || !team) throw new Error('Not logged in, or no team selected.')
    const { page } = await exchange({ url: await board(team), data: { action: 'count', _: Date.now() } })
    if (!isRecord(page)) throw new Error('No messages listed for team.')
    takeCounts(team, page)
    return { total: count(page.total), unread: count(page.unread) }
  }

  function getTotals(): Counts | undefined {
    const team = selected()
    const counts = team && countsOf(team)
    return counts ? countAfter(counts, stored(team), current(team)) : undefined
  }

  const pagesFor = (messages: number) => Math.ceil(messages / PAGE)

  function getPageCount(): number {
    const team = selected()
    if (!team || cache.isExpired(store, keyOf(team))) return 0
    return Math.max(0, pagesFor(current(team).length) - 1)
  }

  function hasExpired(id: Id = ''): boolean {
    const team = selected()
    return !!team && cache.isExpired(store, keyOf(team, id))
  }

  const clearCache = () => cache.clear(store)
  listen('event:logout', clearCache)
  listen('reply:messages', setTotals)

  /** Sends what was done while offline. Nothing can be done yet. */
  const queue = async (): Promise<boolean> => false

  return {
    findByTeam,
    findMessage,
    /** Number of the last page that the kept list fills, from 0. */
    getPageCount,
    getTotals,
    setTotals,
    updateTotals,
    getUnread: (): number => getTotals()?.unread ?? 0,
    getTotal: (): number => getTotals()?.total ?? 0,
    getTotalPages: (): number => pagesFor(getTotals()?.total ?? 0),
    hasExpired,
    clearCache,
    queue,
  }
})
