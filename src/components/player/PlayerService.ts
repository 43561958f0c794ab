import { defineStore } from 'pinia'
import type { Force } from '@/app/pages'
import { count, isRecord, records, sameId } from '@/app/readers'
import { ask, exchange, isUnreachable, ServiceError, share, type Renewal, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { stores } from '@/app/stores/stores'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { useReportService } from '@/components/game/ReportService'
import { withoutMarks } from '@/components/layout/form/fieldProblems'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { lastCachedPage, lastPage, PAGE_SIZE, hasPagesBefore, withPage } from './golferList'
import { readPlayer, type Player } from './playerRecord'
import { usePlayerScheduleService } from './PlayerScheduleService'
import { readBio, type PlayerBio } from './readBio'
import { LIVE_MAX_AGE, readTournament, untilPlay, type ScheduleEvent } from './scheduleEvent'

/** Errors that mean "there are no golfers". */
const NOBODY = ['no players', 'no golfers', 'no drivers']

/** A golfer's points and tournaments from the live feed. */
export interface LiveGolfer {
  /** The tournaments in which the golfer is playing now. */
  event: ScheduleEvent[]
  /** The golfer's points. Missing if the live feed doesn't have them. */
  player?: Pick<Player, 'id' | 'total' | 'headline'>
  /** When the server's reply arrived, in ms on the device's clock. */
  arrived: number
  /** True if the server can't be reached, so that this is an older, cached copy. */
  isOld: boolean
}

interface PagedQuestion {
  /** The key under which the list is cached. */
  key: string
  fields: Record<string, unknown>
  /** Tells which of the golfers in the reply belong to the list. Without it, all do. */
  isWanted?(golfer: Player): boolean
  /** Called when the server has answered. */
  answered?(): void
}

type Id = number | string

const isId = (id: unknown): id is Id => /^\d+$/.test(String(id))

/** Loads golfers. The server's answers are the same for everybody, whether signed in or not. */
export const usePlayerService = defineStore('PlayerService', () => {
  const cache = useCacheService()
  const game = useGameService()
  const settings = useSettingsService()
  const store = openStore('players')

  const root = () => `/${game.getDetails().id}/players`
  const fresh = (force: Renewal) => (force ? { _: Date.now() } : {})

  // ---------------------------------------------------------------- lists, page by page
  // `createPages` is for lists that only get new entries. Here a loaded page can change the order, so the later pages
  // are removed.

  const all = (): PagedQuestion => ({ key: root(), fields: { sortby: 'salary', sortorder: 'desc' } })

  /**
   * The game only finds a part of a name as it writes it, such as "Marsh, Al". If there are several words, it gets the
   * longest one and returns all its golfers at once, and the other words are compared here. So "Alden Marsh" works, too.
   */
  function search(keyword: string): PagedQuestion {
    const term = withoutMarks(keyword).trim().replace(/[‘’]/g, "'") || '-'
    const words = (term.match(/[^\s,]+/g) ?? []).sort((a, b) => b.length - a.length)
    return {
      key: `${root()}/search/${term}`,
      ...(words.length > 1
        ? {
            fields: { search: words[0], limit: 0 },
            isWanted: ({ name }) => words.every((word) => plain(name).includes(plain(word))),
          }
        : { fields: { search: term } }),
      answered: () => useAnalyticsService().trackEvent('search', { search_term: term }),
    }
  }

  const pagesKey = ({ key }: PagedQuestion) => `${key}/total`
  const pages = (question: PagedQuestion) => cache.get(store, pagesKey(question), 0)
  const held = ({ key }: PagedQuestion) => cache.get<Player[]>(store, key)

  /** Returns one page of golfers; the first page is 0. */
  async function getPage(question: PagedQuestion, page: number, force: Force): Promise<Player[]> {
    const first = force === 0 ? 0 : page * PAGE_SIZE
    let known = held(question)
    const isShort = () => !known || known.length <= first
    if (force || (settings.online && (isShort() || cache.isExpired(store, question.key)))) {
      try {
        known = await share(`${question.key}|${page}`, () => load(question, page, !!force))
      } catch (reason) {
        known = held(question)
        if (isShort()) throw reason
      }
    }
    return known?.slice(first, (page + 1) * PAGE_SIZE) ?? []
  }

  /** Loads a page. If earlier pages are missing, loads them first, so that the list has no gap. */
  async function load(question: PagedQuestion, page: number, force: boolean): Promise<Player[]> {
    let before = held(question) ?? []
    if (!hasPagesBefore(before, page)) before = await load(question, page - 1, force)
    if (!hasPagesBefore(before, page)) return before

    const reply = await exchange({
      url: `${settings.apiUrl}${await gamePath()}/player/`,
      data: { page, limit: PAGE_SIZE, ...question.fields, ...fresh(force) },
      emptyIf: NOBODY,
      isPublic: true,
    })
    question.answered?.()
    const now = page > 0 ? (held(question) ?? before) : []
    // The list was cleared while this page was loading, so earlier pages are missing again.
    if (!hasPagesBefore(now, page)) return load(question, page, force)
    const golfers = withPage(now, readPlayers(reply).filter(question.isWanted ?? (() => true)))
    cache.set(store, question.key, golfers)
    cache.set(store, pagesKey(question), lastPage(golfers, isRecord(reply.page) && reply.page.total))
    return golfers
  }

  /** All golfers, sorted by salary, highest first. */
  const findAll = (page: Id = 0, force: Force = false) => getPage(all(), count(page), force)
  /** Index of the last page on the server; the first page is 0. */
  const getPages = () => pages(all())
  /** Index of the last cached page, from which scrolling continues. 0 if the list has expired. */
  const getPageCount = () => (hasExpired() ? 0 : Math.max(lastCachedPage(held(all())!), 0))

  const findByKeyword = (keyword: string, page: Id = 0, force: Force = false) =>
    getPage(search(keyword), count(page), force)
  const pagesByKeyword = (keyword: string) => pages(search(keyword))

  // ---------------------------------------------------------------- some golfers

  /** No screen uses it so far. */
  async function findByTeam(team: string, force = false): Promise<Player[]> {
    if (!team) throw new Error('No team selected.')
    return ask({
      store,
      key: `${root()}/team/${team}`,
      force,
      url: `${settings.apiUrl}${await gamePath()}/player/`,
      data: { teamname: team, limit: 0, ...fresh(force) },
      emptyIf: [...NOBODY, 'no free agents'],
      isPublic: true,
      read: readPlayers,
    })
  }

  /** Returns the golfers with these ids, in the order in which the server sends them. Unknown ids are left out. */
  async function findBySelected(ids: Id[], force: Renewal = false): Promise<Player[]> {
    if (!ids?.length) throw new Error('No players selected.')
    const keyOf = (id: Id) => `${root()}/ids/${id}`
    const known = () => {
      const players = ids.map((id) => cache.get<Player>(store, keyOf(id)))
      return players.every((player) => player !== undefined) ? players : undefined
    }
    const isOld = settings.online && ids.some((id) => cache.isExpired(store, keyOf(id)))
    const players = force || isOld ? undefined : known()
    if (players) return players

    return share(`${root()}/ids|${ids.join()}`, async () => {
      try {
        const reply = await exchange({
          url: `${settings.apiUrl}${await gamePath()}/player/`,
          data: { playerid: ids, position: 'Z', limit: 0, ...fresh(force) },
          emptyIf: NOBODY,
          isPublic: true,
        })
        const players = readPlayers(reply)
        for (const player of players) cache.set(store, keyOf(player.id), player)
        return players
      } catch (reason) {
        // An old salary doesn't count before a payment.
        const players = isUnreachable(reason) && force !== 'certain' ? known() : undefined
        if (players) return players
        throw reason
      }
    })
  }

  // ---------------------------------------------------------------- one golfer

  const bioKey = (id: Id) => `${root()}/${id}`

  async function findById(id: Id, force = false): Promise<PlayerBio> {
    if (!isId(id)) throw new Error('No player selected.')
    return ask({
      store,
      key: bioKey(id),
      force,
      url: `${settings.sslUrl}${await gamePath()}/player/${id}`,
      data: fresh(force),
      offline: 'Player not found.',
      isPublic: true,
      read(reply) {
        const bio = readBio(reply)
        if (!bio) throw new ServiceError('Player not found.', reply)
        return bio
      },
      maxAge: () => Math.min(useReportService().untilScoringChanges() ?? Infinity, stores.players.maxAge),
    })
  }

  /** Returns a golfer's live points, by default in the period that is being scored. */
  async function findByLiveStats(player: Pick<Player, 'id'>, week?: Id, force = false): Promise<LiveGolfer> {
    const period = game.isScoring(week)
    if (!period) throw new Error(`Live stats is off${count(week) ? ` for week #${week}` : ''}.`)
    if (!isId(player?.id)) throw new Error('No player selected.')
    if (!settings.hasLive) throw new Error('Live scoring not supported.')
    const key = `${bioKey(player.id)}/live/${period}`
    const asked = Date.now()
    const live = await ask({
      store,
      key,
      force,
      url: `${settings.sslUrl}/javascript/liveplayers.cgi`,
      data: { game: game.getDetails().id, playerid: player.id, week: period, ...fresh(force) },
      offline: 'Live stats not found.',
      isPublic: true,
      read: (reply) => readLiveGolfer(reply, player.id),
      maxAge(live) {
        if (!live.event.length) void keepUntilPlay(key, count(period))
        return LIVE_MAX_AGE
      },
    })
    return { ...live, isOld: live.arrived < asked && (!settings.online || cache.isExpired(store, key)) }
  }

  /** The live feed is empty for a golfer who isn't playing. Caches it until the next tournament can start. */
  async function keepUntilPlay(key: string, period: number): Promise<void> {
    const events = await usePlayerScheduleService()
      .findByWeek(period)
      .catch(() => undefined)
    const live = cache.get<LiveGolfer>(store, key)
    if (events && live && !live.event.length) cache.set(store, key, live, { maxAge: untilPlay(events) })
  }

  /** True if the cached golfer with this id has expired or, without an id, the cached list of all golfers. */
  const hasExpired = (id?: Id) => cache.isExpired(store, isId(id) ? bioKey(id) : root())
  const clearCache = () => cache.clear(store)
  /** In other sports golfers would have positions. This list is always empty. No screen uses it so far. */
  const getPositions = (): { id: string; name: string }[] => []

  return {
    findAll,
    getPages,
    getPageCount,
    findByKeyword,
    pagesByKeyword,
    findByTeam,
    findBySelected,
    findById,
    findByLiveStats,
    getPositions,
    hasExpired,
    clearCache,
  }
})

/** The text in lower case and without accents. */
const plain = (text: string): string => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** Drops golfers without an id, because they have no page and can't be picked. */
const readPlayers = ({ player }: Reply): Player[] =>
  records(player)
    .map(readPlayer)
    .filter(({ id }) => id)

function readLiveGolfer({ event, player }: Reply, id: Id): LiveGolfer {
  const golfers = records(player) as Record<string, string>[]
  const own = golfers.findLast(({ RPPLAYERID }) => sameId(RPPLAYERID, id))
  return {
    event: records(event).map(readTournament),
    ...(own && { player: { id, total: own.total, headline: own.HEADLINE } }),
    arrived: Date.now(),
    isOld: false,
  }
}
