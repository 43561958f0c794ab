import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { HOUR } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { isPresent } from '@/app/present'
import { isRecord, list } from '@/app/readers'
import { exchange } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { createOffers } from './createOffers'
import { createRounds } from './createRounds'
import { withLists, type GameRecord } from './gameRecord'
import { createWindows } from './windows'

export type * from './gameRecord'

const log = logger('GameService')

const windows = ['registration', 'trading', 'next', 'scoring', 'upcoming', 'upgrade'] as const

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
  let loading: Promise<GameRecord> | undefined
  /** When the app last asked for the record, in ms on the device's clock. */
  let lastChecked = 0

  const getDetails = () => game
  const hasExpired = () => cache.isExpired(store, key)
  const clearCache = () => cache.clear(store)

  const load = () => (loading ??= fetchGame().finally(() => (loading = undefined)))

  /** Makes sure that the calendar is present, before the member pays. */
  const renew = async (): Promise<GameRecord> => (isPresent(lastChecked) ? game : load())

  async function fetchGame(): Promise<GameRecord> {
    const now = Date.now()
    const before = announcedDates(game)
    const url = `${settings.sslUrl}/scripts/registerform.cgi`
    const reply = await exchange({ url, data: { game: game.id }, missing: 'Game canceled.', isPublic: true })
    if (!isRecord(reply.game)) throw new Error('Game canceled.')
    merge(reply.game)
    if (announcedDates(game) !== before) {
      log.info(`[GAME:${game.id}] Game times changed.`)
      broadcast('event:game')
    }
    save()
    lastChecked = now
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
    if (!settings.started || !settings.online || settings.paused || !hasExpired()) return
    load().catch((reason) => log.warn(`[GAME:${game.id}] Not loaded:`, reason))
  }
  listen('app:online', refresh)
  listen('app:active', refresh)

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

/** The calendar's dates that matter to the rest of the app. When one of them changes, an event tells the app. */
const announcedDates = ({ registration, trading, scoring, upgrade }: GameRecord) =>
  [registration, trading, Array.isArray(scoring) ? undefined : scoring, upgrade]
    .map((window) => [window?.START_DATE, window?.END_DATE])
    .join()
