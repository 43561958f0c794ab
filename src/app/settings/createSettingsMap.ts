import { shallowReactive, toRaw } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { conceal } from '@/app/masking'
import { isRecord } from '@/app/readers'
import { useCacheService } from '@/app/stores/CacheService'
import { bridge } from '@/bridge'
import { within } from '@/bridge/within'

const log = logger('SettingsService')

/** The key that holds the member's token. Where the device has a key store, it is kept only there. */
const TOKEN = 'authid'

/** Every setting that is kept. */
export type SettingKey =
  /** The member's token. */
  | 'authid'
  /** The team that was selected last. */
  | 'teamid'
  /** Push: the member's choices by channel, whose they are, and what the game's server knows of this phone. */
  | 'notify'
  | 'notifymember'
  | 'subscription'
  | `notification.${string}`
  /** The newest article that the member has seen. */
  | 'player-news'
  | 'game-news'
  /** How often there was a good moment to ask for a rating. */
  | 'rateapp'
  /** Device time minus server time, in ms. */
  | 'tzdiff'

/** So long the start waits for the device's stores, in ms; then it goes on without. */
const PATIENCE = 15_000

/** The member's settings: a small map that survives restarts. */
export function createSettingsMap() {
  const config = shallowReactive<Record<string, unknown>>({})
  const cache = useCacheService()
  const store = cache.initialize('settings')
  /** Set or removed in this run: newer than anything that is still being read from the device. */
  const changed = new Set<string>()
  /** The token as the key store has it; null when that isn't known. */
  let securedToken: string | null | undefined
  let securing = Promise.resolve()
  let started = false
  let loaded = false
  let saveWaits = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function get<T = unknown>(key: SettingKey): T | undefined {
    if (!valid(key)) return undefined
    return config[key] as T | undefined
  }

  /** Nothing, null, an empty text or list removes the key. Returns the former value. */
  function set<T = unknown>(key: SettingKey, value: unknown): T | undefined {
    if (!valid(key)) return undefined
    const former = config[key]
    const next = value === null || value === undefined || String(value) === '' ? undefined : toRaw(value)
    if (next === former) return former as T | undefined
    assign(key, next)
    changed.add(key)
    log.debug('[APP] Set', { [key]: next })
    if (started) {
      clearTimeout(timer)
      timer = setTimeout(save, 50)
    }
    return former as T | undefined
  }

  const remove = <T = unknown>(key: SettingKey) => set<T>(key, null)

  // The system may end a paused app at any moment.
  listen('app:paused', () => {
    if (timer !== undefined) save()
  })

  /** Writes the whole map now. */
  function save(): void {
    clearTimeout(timer)
    timer = undefined
    // Written before everything has been read, the map would replace what is still to come.
    saveWaits = !loaded
    if (saveWaits) return
    const { secure, storage } = bridge()
    const map = { ...config }
    if (secure) {
      saveToken(map[TOKEN])
      delete map[TOKEN]
    }
    cache.set(store, 'config', map)
    storage?.set('config', map).catch((reason) => log.warn('[APP] Storage failed:', reason))
  }

  function saveToken(value: unknown): void {
    const { secure } = bridge()
    const token = value === undefined ? undefined : String(value)
    if (token === securedToken) return
    securedToken = token
    // One after the other: a slow removal must not take the next sign-in's token with it.
    securing = securing
      .then(() => (token === undefined ? secure!.remove(TOKEN) : secure!.set(TOKEN, token)))
      .catch((reason) => {
        log.warn('[APP] Storage of the token failed:', reason)
        securedToken = null
      })
  }

  function assign(key: string, value: unknown): void {
    if (value === undefined) delete config[key]
    else config[key] = value
    if (key === TOKEN && value) conceal(String(value))
  }

  function merge(stored: unknown): void {
    if (!isRecord(stored)) return
    for (const [key, value] of Object.entries(stored)) {
      if (value === null || changed.has(key)) continue
      assign(key, value === 'true' ? true : value === 'false' ? false : value)
    }
  }

  /** Token and web view copy. What decides about signed in or not must be known before anybody asks. */
  async function start(): Promise<void> {
    merge(cache.get(store, 'config'))
    const { secure } = bridge()
    if (secure) {
      try {
        securedToken = (await within(PATIENCE, secure.get(TOKEN))) ?? undefined
        if (securedToken) merge({ [TOKEN]: securedToken })
      } catch (reason) {
        log.warn('[APP] Lookup of the token failed:', reason)
      }
    }
    started = true
  }

  /** The phone's own copy, which outlives a cleared web view and wins over the other. */
  async function load(): Promise<void> {
    const { secure, storage } = bridge()
    if (!storage) log.debug('[APP] No permanent storage found.')
    try {
      const stored = storage && (await within(PATIENCE, storage.get('config')))
      if (securedToken && isRecord(stored)) delete stored[TOKEN]
      merge(stored)
    } catch (reason) {
      log.warn('[APP] Storage lookup failed:', reason)
    }
    loaded = true
    // A token found in one of the open copies moves to the key store.
    if (saveWaits || (secure && config[TOKEN] && !securedToken)) save()
  }

  return { config, get, set, remove, save, start, load }
}

function valid(key: string): boolean {
  if (!key) log.warn('[APP] Invalid key provided.')
  return !!key
}
