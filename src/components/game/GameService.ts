import { defineStore } from 'pinia'
import { reactive } from 'vue'
import { broadcast, listen } from '@/app/events'
import { isRecord, list } from '@/app/readers'
import { exchange } from '@/app/request'
import { useCacheService } from '@/components/settings/CacheService'
import { useDateService } from '@/components/settings/DateService'
import { openStore } from '@/components/settings/openStore'
import { useSettingsService } from '@/components/settings/SettingsService'

/** A window of the game's calendar; dates are server dates. */
export interface GamePeriod {
  START_DATE?: string
  END_DATE?: string
  PERIOD?: string | number
  [field: string]: unknown
}

type GameWindow = 'registration' | 'trading' | 'scoring' | 'upcoming' | 'next' | 'upgrade'

export interface GameRecord extends Partial<Record<GameWindow, GamePeriod | GamePeriod[]>> {
  id: number | string
  name: string
  sport: string
  /** Path prefix of the contest's pages. */
  url?: string
  [field: string]: unknown
}

const LIFETIME = 4 * 3_600_000
const windows: GameWindow[] = ['registration', 'trading', 'scoring', 'upcoming', 'next', 'upgrade']
/** Screens are told when one of these begins or ends at another time. */
const announced: GameWindow[] = ['registration', 'trading', 'scoring', 'upgrade']

/** The game's own record and calendar. */
export const useGameService = defineStore('GameService', () => {
  const cache = useCacheService()
  const dates = useDateService()
  const settings = useSettingsService()
  const store = openStore('game')

  const defaults = { id: 40, name: 'QOR Razevi Vez', sport: 'Golf' }
  const key = `/game/${defaults.id}`
  const game: GameRecord = reactive({ ...cache.get<Partial<GameRecord>>(store, key), ...defaults })
  let loading: Promise<GameRecord> | undefined

  const getDetails = () => game
  const hasExpired = () => cache.isExpired(store, key)

  function load(): Promise<GameRecord> {
    return (loading ??= fetchGame().finally(() => (loading = undefined)))
  }

  async function fetchGame(): Promise<GameRecord> {
    const url = `${settings.sslUrl}/scripts/registerform.cgi`
    const reply = await exchange({ url, data: { game: game.id }, open: true })
    if (!isRecord(reply.game)) throw new Error('Game canceled.')
    const before = calendar(game)
    for (const name of windows) if (!(name in reply.game)) delete game[name]
    Object.assign(game, reply.game)
    if ('options' in game) game.options = list(game.options)
    save()
    if (calendar(game) !== before) broadcast('event:game')
    return game
  }

  /** Kept until the calendar turns its next page, four hours at most. */
  function save(): void {
    const wait = dates.next(windows.map((name) => game[name]))
    cache.set(store, key, game, { maxAge: wait ? Math.min(wait, LIFETIME) : LIFETIME })
  }

  /** The number of the period that is open for registration, or true when it has none. */
  function isRegistration(): boolean | number {
    const open = list(game.registration).find((one) => dates.between(one.START_DATE, one.END_DATE))
    return !!open && (Number(open.PERIOD) || true)
  }

  function refresh(): void {
    if (settings.started && settings.online && !settings.paused && hasExpired()) load().catch(() => {})
  }
  listen('app:online', refresh)
  listen('app:active', refresh)

  return { getDetails, hasExpired, load, save, isRegistration }
})

const calendar = (game: GameRecord) =>
  JSON.stringify(announced.map((name) => list(game[name]).map((one) => [one.START_DATE, one.END_DATE])))
