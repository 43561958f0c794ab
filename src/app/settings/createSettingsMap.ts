import { shallowReactive, toRaw } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { conceal } from '@/app/masking'
import { isRecord } from '@/app/readers'
import { useCacheService } from '@/app/stores/CacheService'
import { bridge, type NativeStorage } from '@/bridge'
import { within } from '@/bridge/within'

const log = logger('SettingsService')

/** The key of the member's token. On devices with a key store it is kept only there. */
const TOKEN = 'authid'

/** All settings that are kept. */
export type SettingKey =
  /** The member's token. */
  | 'authid'
  /** The team that was selected last. */
  | 'teamid'
  /** Push: a member's choices by channel, that member's id, and the choices of other members by their ids. */
  | 'notify'
  | 'notifymember'
  | `notify.${string}`
  /** Push: what the game's server knows of this phone. */
  | 'subscription'
  | `notification.${string}`
  /** The newest article that the member has seen. */
  | 'player-news'
  | 'game-news'
  /** How often there was a good moment to ask for a rating. */
  | 'rateapp'
  /** Device time minus server time, in ms. */
  | 'tzdiff'

/** How long the start waits for the device's storage, in ms. Then it continues without it. */
const PATIENCE = 5000
/** The same for a later try, in ms. */
const RETRY_PATIENCE = 3000

/** The member's settings, kept between launches. */
export function createSettingsMap() {
  const config = shallowReactive<Record<string, unknown>>({})
  const cache = useCacheService()
  const store = cache.initialize('settings')
  /**
   * Keys that were set or removed since the launch. They win over values that are still being read from the device.
   */
  const changed = new Set<string>()
  /** The token in the key store: `undefined` when it has none, null when that isn't known. */
  let securedToken: string | null | undefined = null
  let securing = Promise.resolve()
  /** The settings in the phone's own storage. */
  let phoneCopy: Promise<unknown> | undefined
  let started = false
  let loaded = false
  let saveWaits = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function get<T = unknown>(key: SettingKey): T | undefined {
    if (!valid(key)) return undefined
    return config[key] as T | undefined
  }

  /** Null, `undefined`, an empty text or an empty list removes the key. Returns the former value. */
  function set<T = unknown>(key: SettingKey, value: unknown): T | undefined {
    if (!valid(key)) return undefined
    const former = config[key]
    const next = value === null || value === undefined || String(value) === '' ? undefined : toRaw(value)
    // An unknown token can be removed, too.
    if (next === former && (key !== TOKEN || isTokenKnown())) return former as T | undefined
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

  // Another browser tab signed out, or signed somebody in. Start again: this tab would write its old sign-in back.
  window.addEventListener('storage', ({ key, newValue }) => {
    if (!started || !newValue || !key?.endsWith('settings/config') || bridge().secure) return
    const stored = cache.get<Record<string, unknown>>(store, 'config')
    if (stored?.[TOKEN] !== config[TOKEN]) location.reload()
  })

  // The system may end a paused app at any moment.
  listen('app:paused', () => {
    if (timer !== undefined) save()
  })

  /** Saves all settings now. */
  function save(): void {
    clearTimeout(timer)
    timer = undefined
    // Saving before everything has been read would overwrite what is still to come.
    saveWaits = !loaded
    if (saveWaits) return
    const { secure, storage } = bridge()
    const map = { ...config }
    if (secure) {
      // A token that couldn't be read isn't missing. Remove it only after a sign-out.
      if (map[TOKEN] !== undefined || changed.has(TOKEN)) saveToken(map[TOKEN])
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
    // Run one after the other: a slow removal must not delete the next sign-in's token.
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

  /** Reads the token and the web view's copy. Whether the member is signed in must be known before anything asks. */
  async function start(): Promise<void> {
    merge(cache.get(store, 'config'))
    const { storage } = bridge()
    // Read both at once: a phone that doesn't answer must not keep the member waiting twice.
    if (storage) phoneCopy = read(storage)
    await readToken(PATIENCE)
    if (securedToken && (await isNewInstallation())) {
      saveToken(undefined)
      assign(TOKEN, undefined)
    }
    started = true
  }

  async function readToken(patience: number): Promise<void> {
    const { secure } = bridge()
    if (!secure) return
    try {
      const token = (await within(patience, secure.get(TOKEN))) ?? undefined
      // The member may have signed in or out meanwhile.
      if (changed.has(TOKEN)) return
      securedToken = token
      if (token) merge({ [TOKEN]: token })
    } catch (reason) {
      log.warn('[APP] Lookup of the token failed:', reason)
    }
  }

  /** False if the key store failed at launch: the member may be signed in although there seems to be no token. */
  const isTokenKnown = (): boolean =>
    !bridge().secure || !!config[TOKEN] || changed.has(TOKEN) || securedToken !== null

  /** Asks the key store again if it failed at launch. Returns whether it is known now if there is a token. */
  async function findToken(): Promise<boolean> {
    if (!isTokenKnown()) await readToken(RETRY_PATIENCE)
    return isTokenKnown()
  }

  /**
   * An iPhone keeps the key store when the app is deleted, but not the settings. Both copies must be readable and
   * missing: a member whose phone only has trouble stays signed in.
   */
  async function isNewInstallation(): Promise<boolean> {
    return !!store && !cache.get(store, 'config') && (await phoneCopy) === null
  }

  /** Null if there is none, undefined if it can't be read. */
  const read = (storage: NativeStorage): Promise<unknown> =>
    within(PATIENCE, storage.get('config')).catch((reason) => {
      log.warn('[APP] Storage lookup failed:', reason)
      return undefined
    })

  /** Reads the phone's own copy. It survives when the web view's storage is cleared, and wins over that copy. */
  async function load(): Promise<void> {
    const { secure, storage } = bridge()
    if (!storage) log.debug('[APP] No permanent storage found.')
    const stored = await phoneCopy
    if (securedToken && isRecord(stored)) delete stored[TOKEN]
    merge(stored)
    loaded = true
    // Move a token from the unprotected copies into the key store.
    if (saveWaits || (secure && config[TOKEN] && !securedToken)) save()
  }

  return { config, get, set, remove, save, start, load, isTokenKnown, findToken }
}

function valid(key: string): boolean {
  if (!key) log.warn('[APP] Invalid key provided.')
  return !!key
}
