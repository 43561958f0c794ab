import { defineStore } from 'pinia'
import { reactive, ref } from 'vue'
import { DAY, HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { isPresent } from '@/app/present'
import { isRecord, list, says } from '@/app/readers'
import { exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { createOffers } from './createOffers'
import { createRounds } from './createRounds'
import { withLists, type GamePeriod, type GameRecord } from './gameRecord'
import { createWindows } from './windows'

export type * from './gameRecord'

const log = logger('GameService')

/** The windows of single weeks. During a season, the calendar always has one that is still to end. */
const weekly = ['trading', 'next', 'scoring', 'upcoming'] as const
const windows = ['registration', ...weekly, 'upgrade'] as const

/** How soon to ask again for an unknown calendar, in ms. */
const RETRY = 10_000

/**
 * The contest that this app plays: its record, its calendar, and what can be bought for a team. Questions about the
 * calendar are answered from memory, also before anything has been loaded.
 */
export const useGameService = defineStore('GameService', () => {
  const cache = useCacheService()
  const dates = useDateService()
  const settings = useSettingsService()
  const store = openStore('game')

  const defaults = { id: 40, name: 'QOR Razevi Vez', sport: 'Golf', season: 18, rounds: 3 }
  const key = `/game/${defaults.id}`
  /** Other services keep a reference to this record, so change it in place and never replace it. */
  const game: GameRecord = reactive({
    ...cache.get<Partial<GameRecord>>(store, key),
    ...defaults,
    fullname: fullName(defaults),
  })
  /** The server has answered that there is no such game. */
  const isCanceled = ref(false)
  let loading: Promise<GameRecord> | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  const getDetails = () => game
  const hasExpired = () => cache.isExpired(store, key)
  const clearCache = () => cache.clear(store)

  /**
   * False until the server has sent the calendar, and again when the copy on the device is so old that its weeks are
   * over. Nobody knows then what is open, so no screen may say "closed". `event:game` tells when the calendar arrives.
   */
  function isKnown(): boolean {
    const isRecent = Math.abs(Date.now() - (game.lastChecked ?? 0)) < DAY
    return isCanceled.value || isRecent || (!!game.url && !!dates.next(weekly.map((name) => game[name])))
  }

  const load = () =>
    (loading ??= fetchGame().finally(() => {
      loading = undefined
      clearTimeout(timer)
      if (!isKnown()) timer = setTimeout(refresh, RETRY * (settings.battery === 'low' ? 2 : 1))
    }))

  /** Makes sure that the calendar is present, before the member pays. */
  const renew = async (): Promise<GameRecord> => (isPresent(game.lastChecked) ? game : load())

  async function fetchGame(): Promise<GameRecord> {
    const now = Date.now()
    const before = isKnown() && announcedDates(game)
    const url = `${settings.sslUrl}/scripts/registerform.cgi`
    try {
      const reply = await exchange({
        url,
        data: { game: game.id },
        isPublic: true,
      })
      if (!isRecord(reply.game)) throw new Error('Game canceled.')
      merge({ ...reply.game, lastChecked: now })
      isCanceled.value = false
      save()
    } catch (reason) {
      if (says(String(reason), ['game canceled'])) isCanceled.value = true
      throw reason
    } finally {
      if (isKnown() && announcedDates(game) !== before) {
        log.info(`[GAME:${game.id}] Game times changed.`)
        broadcast('event:game')
      }
    }
    return game
  }

  function merge(latest: Partial<GameRecord>): void {
    for (const name of windows) {
      if (latest[name] || !game[name]) continue
      delete game[name]
      log.info(`[GAME:${game.id}] No ${name} any more.`)
    }
    Object.assign(game, latest)
    game.fullname = fullName(game)
    if (game.options) game.options = list(game.options)
    if (game.registration) game.registration = withLists(game.registration)
  }

  /** Caches the record until the calendar's next change, but for four hours at most. */
  function save(): void {
    const wait = dates.next(windows.map((name) => game[name]))
    cache.set(store, key, game, { maxAge: Math.min(wait || Infinity, 4 * HOUR) })
  }

  function refresh(): void {
    if (!settings.started || !settings.online || settings.paused || (isKnown() && !hasExpired())) return
    load().catch((reason) => log.warn(`[GAME:${game.id}] Not loaded:`, reason))
  }
  for (const event of ['app:started', 'app:online', 'app:active'] as const) listen(event, refresh)
  // What is open depends on the clock, too.
  listen('event:newtime', () => broadcast('event:game'))

  // The upgrade offers are for the teams of the member who signs out, so remove them.
  listen('event:logout', () => {
    delete game.registration?.upgrades
    clearCache()
    save()
    cache.setExpired(store, key)
  })

  const calendar = createWindows(game, () => cache.setExpired(store, key))
  /** No screen uses it so far. */
  const isLeagueRegistration = () => false

  return {
    getDetails,
    isKnown,
    load,
    renew,
    save,
    hasExpired,
    clearCache,
    isLeagueRegistration,
    ...calendar,
    ...createRounds(game, calendar),
    ...createOffers(game, store),
  }
})

/** "Golf QOR Razevi Vez", or just the name for a contest without a sport. */
const fullName = ({ sport, name }: Pick<GameRecord, 'sport' | 'name'>) =>
  /^other\b/i.test(sport) ? name : `${sport} ${name}`

/** The calendar's dates. When one of them changes, an event tells the app. */
const announcedDates = (game: GameRecord) =>
  windows
    .flatMap((name) =>
      list<GamePeriod>(game[name]).map((window) => [name, window.START_DATE, window.END_DATE]),
    )
    .join()
