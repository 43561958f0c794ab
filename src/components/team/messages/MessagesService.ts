import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { count, isRecord, list, sameId } from '@/app/readers'
import { ask, exchange, isUnreachable, share } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { useLoginService } from '@/components/login/LoginService'
import { createMessageActions } from './createMessageActions'
import { createMessagePosting } from './createMessagePosting'
import { keptBoards, type Id } from './keptBoards'
import { countUnread, type Counts, type Message } from './queuedActions'

export type { MessageForm } from './createMessagePosting'
export type { Counts, Message }

/** Messages per page of `findByTeam`. The server always sends all messages, and the board shows all of them. */
const PAGE = 20

/** Errors that mean "there are no messages yet": the team has no league, or no other teams are in it. */
const NO_BOARD = ['not been assigned', 'not yet been assigned', 'no other teams']
const NO_MESSAGE = ['not yet been assigned', 'no teams', 'not found']
const MISSING = 'Message not found.'

/** The message board of the selected team's league. */
export const useMessagesService = defineStore('MessagesService', () => {
  const cache = useCacheService()
  const login = useLoginService()
  const settings = useSettingsService()
  const boards = keptBoards()
  const { store, selected, requireTeam, keyOf, urlOf, messagesOf } = boards
  const actions = createMessageActions(boards)

  // ------------------------------------------------------------- the board

  /**
   * Returns one page of messages. If `force` is true, asks the server even if the list is cached. If `force` is given
   * at all, even as false or 0, returns all messages from the first page to this one.
   */
  async function findByTeam(page: Id = 0, force?: boolean | 0): Promise<Message[]> {
    const team = requireTeam()
    const start = force === undefined ? count(page) * PAGE : 0
    const cut = () => messagesOf(team).slice(start, (count(page) + 1) * PAGE)
    const held = cut()
    const isStale = cache.isExpired(store, keyOf(team))
    const isOther = !isStale && isOutOfStep(team)
    if (!force && !(settings.online && (isStale || isOther || !held.length))) return held
    try {
      // If another page is requested meanwhile, both share this request, since it loads all pages.
      await share(`messages|${settings.get('authid')}|${team}`, () => load(team, !!force || isOther))
      return cut()
    } catch (reason) {
      if (held.length && isUnreachable(reason)) return held
      throw reason
    }
  }

  /** Returns all cached messages, without a request. */
  function recall(): Message[] {
    const team = selected()
    return team ? messagesOf(team) : []
  }

  /**
   * True if the server's counts differ from the cached list, which is then out of date. If one message was deleted and
   * another one has arrived, only the number of unread messages tells.
   */
  function isOutOfStep(team: Id): boolean {
    const counts = boards.countsOf(team)
    const cached = boards.storedMessages(team)
    if (!counts || !cached) return false
    return counts.total !== cached.length || counts.unread !== countUnread(cached)
  }

  async function load(team: Id, force: boolean): Promise<void> {
    const changes = boards.changes()
    const data = { limit: PAGE, ...(force && { _: Date.now() }) }
    const reply = await exchange({ url: await urlOf(team), data, emptyIf: NO_BOARD })
    // The member has changed messages since this request was sent, and its reply may not include that. Load again.
    if (changes !== boards.changes()) return load(team, true)
    boards.keep(team, list(reply.messages as Message[]), reply.page)
  }

  /** Loads one message. The server then marks it as read. */
  async function findMessage(id: Id, force = false): Promise<Message> {
    const team = requireTeam()
    const changes = boards.changes()
    const message = await ask({
      store,
      key: keyOf(team, id),
      force,
      url: (await urlOf(team)) + encodeURIComponent(id),
      data: force ? { _: Date.now() } : {},
      emptyIf: NO_MESSAGE,
      offline: MISSING,
      read({ message, page }) {
        if (!message) throw new Error(MISSING)
        // Don't add the message if the member has deleted messages meanwhile: it may be one of them.
        if (changes === boards.changes()) boards.addMessage(team, message as Message)
        // If another change was confirmed meanwhile, this reply's counts don't include it. Ignore them then.
        boards.saveConfirmed(team, { id, action: 'read' }, changes === boards.changes() ? page : undefined)
        return message as Message
      },
    })
    // A message that came from the cache, or that was marked as unread meanwhile, is still unread on the server. Mark
    // it as read.
    if (messagesOf(team).some((one) => sameId(one.id, id) && one.read === 'N')) {
      actions.read(id).catch(() => {})
    }
    return message
  }

  /**
   * Returns the cached parts of a message, without a request. The text is included only if the member has opened the
   * message on this device.
   */
  function recallMessage(id: Id): Partial<Message> {
    const team = selected()
    if (!team) return {}
    const entry = messagesOf(team).find((message) => sameId(message.id, id))
    return { ...entry, ...cache.get<Message>(store, keyOf(team, id)) }
  }

  // ------------------------------------------------------------- the counts

  /** Saves the selected team's message counts. Many server replies contain them. */
  function setTotals(counts: unknown): void {
    const team = selected()
    if (team) boards.keepCounts(team, counts)
  }

  /** Requests only the message counts, by default for the selected team. */
  async function updateTotals(team: Id | undefined = selected()): Promise<Counts> {
    if (!login.isLoggedIn() || !team) throw new Error('Not logged in, or no team selected.')
    const changes = boards.changes()
    const { page } = await exchange({ url: await urlOf(team), data: { action: 'count', _: Date.now() } })
    if (!isRecord(page)) throw new Error('No messages listed for team.')
    // If the member has changed a message meanwhile, these counts are too old. The reply to that change has newer ones.
    if (changes === boards.changes()) boards.keepCounts(team, page)
    return { total: count(page.total), unread: count(page.unread) }
  }

  function getTotals(): Counts | undefined {
    const team = selected()
    return team ? boards.correctedCountsOf(team) : undefined
  }

  const pagesFor = (messages: number) => Math.ceil(messages / PAGE)

  function getPageCount(): number {
    const team = selected()
    if (!team || cache.isExpired(store, keyOf(team))) return 0
    return Math.max(0, pagesFor(messagesOf(team).length) - 1)
  }

  function hasExpired(id: Id = ''): boolean {
    const team = selected()
    return !!team && cache.isExpired(store, keyOf(team, id))
  }

  const clearCache = () => cache.clear(store)
  listen('reply:messages', setTotals)
  // Each of these events may make it possible to send waiting actions, so try again.
  for (const event of ['app:online', 'app:active', 'event:login', 'event:newteam'] as const) {
    listen(event, () => void actions.queue())
  }
  listen('member:leaving', (unfinished) => unfinished.push(actions.queue()))

  return {
    findByTeam,
    recall,
    findMessage,
    recallMessage,
    getTotals,
    setTotals,
    updateTotals,
    getUnread: (): number => getTotals()?.unread ?? 0,
    // No screen uses these three so far.
    getTotal: (): number => getTotals()?.total ?? 0,
    /** The last page that the cached messages fill. The first page is 0. */
    getPageCount,
    getTotalPages: (): number => pagesFor(getTotals()?.total ?? 0),
    hasExpired,
    clearCache,
    ...actions,
    ...createMessagePosting(boards),
  }
})
