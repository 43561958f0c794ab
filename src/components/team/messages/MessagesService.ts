import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { count, isRecord, list, sameId } from '@/app/readers'
import { ask, exchange, ServiceError, share } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { useLoginService } from '@/components/login/LoginService'
import { createMessageActions } from './createMessageActions'
import { createMessagePosting } from './createMessagePosting'
import { keptBoards, type Id } from './keptBoards'
import type { Counts, Message } from './queuedActions'

export type { MessageForm } from './createMessagePosting'
export type { Counts, Message }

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
  const boards = keptBoards()
  const { store, selected, mine, keyOf, urlOf, current } = boards
  const actions = createMessageActions(boards)

  // ------------------------------------------------------------- the board

  /** Messages of a page. With `force`, even when it is false or 0, all up to the end of that page. */
  async function findByTeam(page: Id = 0, force?: boolean | 0): Promise<Message[]> {
    const team = mine()
    const start = force === undefined ? count(page) * PAGE : 0
    const cut = () => current(team).slice(start, (count(page) + 1) * PAGE)
    const held = cut()
    const isStale = cache.isExpired(store, keyOf(team))
    const isOther = !isStale && isOutOfStep(team)
    if (!force && !(settings.online && (isStale || isOther || !held.length))) return held
    try {
      // Whoever asks meanwhile, for whichever page, cuts his own from the same answer.
      await share(`messages|${settings.get('authid')}|${team}`, () => load(team, !!force || isOther))
      return cut()
    } catch (reason) {
      if (held.length && reason instanceof ServiceError && !reason.refused) return held
      throw reason
    }
  }

  /** What is known of the board at once, up to the end of a page. */
  function recall(page = 0): Message[] {
    const team = selected()
    return team ? current(team).slice(0, (page + 1) * PAGE) : []
  }

  /** The counts tell of messages that the list lacks. */
  function isOutOfStep(team: Id): boolean {
    const total = boards.countsOf(team)?.total
    return !!total && total !== boards.stored(team)?.length
  }

  async function load(team: Id, force: boolean): Promise<void> {
    const changes = boards.changes()
    const data = { limit: PAGE, ...(force && { _: Date.now() }) }
    const reply = await exchange({ url: await urlOf(team), data, nothing: NO_BOARD })
    // It may be from before the change.
    if (changes !== boards.changes()) return load(team, true)
    boards.keep(team, list(reply.messages as Message[]), reply.page)
  }

  /** To ask for a message is to read it: the server notes that by itself. */
  async function findMessage(id: Id, force = false): Promise<Message> {
    const team = mine()
    const changes = boards.changes()
    const message = await ask({
      store,
      key: keyOf(team, id),
      force,
      url: (await urlOf(team)) + encodeURIComponent(id),
      data: force ? { _: Date.now() } : {},
      nothing: NO_MESSAGE,
      missing: MISSING,
      offline: MISSING,
      read({ message, page }) {
        if (!message) throw new Error(MISSING)
        // It may have been deleted meanwhile.
        if (changes === boards.changes()) boards.learn(team, message as Message)
        boards.settle(team, { id, action: 'read' }, page)
        return message as Message
      },
    })
    // Not when the text was at hand; and the member may have marked it unread since.
    if (current(team).some((one) => sameId(one.id, id) && one.read === 'N')) {
      actions.read(id).catch(() => {})
    }
    return message
  }

  /** What is known of a message at once: its text only when it was read here before. */
  function recallMessage(id: Id): Partial<Message> {
    const team = selected()
    if (!team) return {}
    const entry = current(team).find((message) => sameId(message.id, id))
    return { ...entry, ...cache.get<Message>(store, keyOf(team, id)) }
  }

  // ------------------------------------------------------------- the counts

  /** Takes over the selected team's counts, which come with many replies. */
  function setTotals(counts: unknown): void {
    const team = selected()
    if (team) boards.keepCounts(team, counts)
  }

  /** Asks for the counts alone, the selected team's or another one's. */
  async function updateTotals(team: Id | undefined = selected()): Promise<Counts> {
    if (!login.isLoggedIn() || !team) throw new Error('Not logged in, or no team selected.')
    const changes = boards.changes()
    const { page } = await exchange({ url: await urlOf(team), data: { action: 'count', _: Date.now() } })
    if (!isRecord(page)) throw new Error('No messages listed for team.')
    // A change brings newer ones.
    if (changes === boards.changes()) boards.keepCounts(team, page)
    return { total: count(page.total), unread: count(page.unread) }
  }

  function getTotals(): Counts | undefined {
    const team = selected()
    return team ? boards.totalsOf(team) : undefined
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
  listen('reply:messages', setTotals)
  // Whatever kept the queue from being sent may have ended.
  for (const event of ['app:online', 'app:active', 'event:login', 'event:newteam'] as const) {
    listen(event, () => void actions.queue())
  }

  return {
    findByTeam,
    recall,
    findMessage,
    recallMessage,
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
    ...actions,
    ...createMessagePosting(boards),
  }
})
