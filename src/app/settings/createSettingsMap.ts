import { shallowReactive, toRaw } from 'vue'
import { reloadPage } from '@/app/askBeforeUnload'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { hideInLogs } from '@/app/masking'
import { isRecord } from '@/app/readers'
import { useCacheService } from '@/app/stores/CacheService'
import { bridge, type NativeStorage } from '@/bridge'
import { withTimeout } from '@/bridge/withTimeout'

const log = logger('SettingsService')

/** The setting that holds the member's token. On devices with a key store it is saved only there. */
const TOKEN = 'authid'
/** Set in the web view's storage from a sign-out until the key store has removed the token. */
const SIGNED_OUT = 'signed-out'

/** The names of all settings that are saved. */
export type SettingKey =
  /** The member's token. */
  | 'authid'
  /** The team that was selected last. */
  | 'teamid'
  /** Push: the member's choices by channel; that member's id; the choices of other members, by member id. */
  | 'notify'
  | 'notifymember'
  | `notify.${string}`
  /** Push: the registration of this phone that the game's server last received. */
  | 'subscription'
  | `notification.${string}`
  /** The newest article that the member has seen, for golfer news and game news. */
  | 'player-news'
  | 'game-news'
  /**
   * Counts good moments to ask for a rating, such as a saved lineup. At the fifth the app asks; -1 means never ask.
   */
  | 'rateapp'
  /** Device time minus server time, in ms: the time zones' part in half hours, and the exact difference. */
  | 'tzdiff'
  | 'clockdiff'

/** The app waits at most this long for the phone's storage at launch, in ms. Then it starts without it. */
const PATIENCE = 5000
/** The longest wait when the key store is asked again later, in ms. */
const RETRY_PATIENCE = 3000

/** The member's settings, kept between launches. */
export function createSettingsMap() {
  const config = shallowReactive<Record<string, unknown>>({})
  const cache = useCacheService()
  const store = cache.initialize('settings')
  /**
   * Settings that were changed since the launch. Older values that are still being read from the phone must not
   * overwrite them.
   */
  const changed = new Set<string>()
  /** The token that is in the key store. `undefined`: it has none. Null: we don't know, since reading failed. */
  let securedToken: string | null | undefined = null
  let securing = Promise.resolve()
  /** The copy of the settings in the phone's own storage. */
  let phoneCopy: Promise<unknown> | undefined
  let started = false
  let loaded = false
  let saveWaits = false
  /** Another browser tab has changed the sign-in. This tab is about to start again, and must not save its own. */
  let isOverruled = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function get<T = unknown>(key: SettingKey): T | undefined {
    if (!valid(key)) return undefined
    return config[key] as T | undefined
  }

  /**
   * Sets or removes a setting and returns its former value. Null, `undefined`, an empty text and an empty list remove
   * it.
   */
  function set<T = unknown>(key: SettingKey, value: unknown): T | undefined {
    if (!valid(key)) return undefined
    const former = config[key]
    const next = value === null || value === undefined || String(value) === '' ? undefined : toRaw(value)
    // Without a known token, a sign-out must still remove the one in the key store, so don't stop here.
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

  // Another browser tab has changed the settings. Take them over, since `save` writes them all. Each tab keeps its own
  // team.
  window.addEventListener('storage', ({ key, newValue }) => {
    if (!started || !newValue || !key?.endsWith('settings/config') || bridge().secure) return
    const stored = cache.get<Record<string, unknown>>(store, 'config', {})
    if (stored[TOKEN] !== config[TOKEN]) {
      // It has signed in or out. Reload, or this tab would save its old token again.
      isOverruled = true
      return reloadPage()
    }
    for (const name of Object.keys({ ...config, ...stored })) {
      if (name !== 'teamid') assign(name, stored[name])
    }
  })

  // The phone may end a paused app at any moment, so save at once.
  listen('app:paused', () => {
    if (timer !== undefined) save()
  })

  /** Saves all settings now. */
  function save(): void {
    clearTimeout(timer)
    timer = undefined
    if (isOverruled) return
    // Wait until all settings have been read. Saving now would overwrite those that are missing.
    saveWaits = !loaded
    if (saveWaits) return
    const { secure, storage } = bridge()
    const map = { ...config }
    if (secure) {
      // A missing token may only mean that reading it failed. Remove it from the key store only after a sign-out.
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
    if (token === undefined) cache.set(store, SIGNED_OUT, true)
    // Run one after the other: a slow removal must not delete the next sign-in's token.
    securing = securing
      .then(() => (token === undefined ? secure!.remove(TOKEN) : secure!.set(TOKEN, token)))
      .then(() => {
        // Remove `SIGNED_OUT` only when no newer token is waiting to be saved: the key store may still hold the old
        // one.
        if (token === securedToken) cache.set(store, SIGNED_OUT, null)
      })
      .catch((reason) => {
        log.warn('[APP] Storage of the token failed:', reason)
        securedToken = null
      })
  }

  function assign(key: string, value: unknown): void {
    if (value === undefined) delete config[key]
    else config[key] = value
    if (key === TOKEN && value) hideInLogs(String(value))
  }

  function merge(stored: unknown): void {
    if (!isRecord(stored)) return
    for (const [key, value] of Object.entries(stored)) {
      if (value === null || changed.has(key)) continue
      assign(key, value === 'true' ? true : value === 'false' ? false : value)
    }
  }

  /**
   * Reads the token and the web view's copy of the settings. The app must know whether the member is signed in before
   * it sends a request.
   */
  async function start(): Promise<void> {
    merge(cache.get(store, 'config'))
    if (cache.get(store, SIGNED_OUT)) {
      // The key store still has the token of a member who has signed out: don't use it, and remove it again.
      changed.add(TOKEN)
      saveWaits = true
    }
    const { storage } = bridge()
    // Start both reads at once: if the phone doesn't answer, the member waits only once.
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
      const token = (await withTimeout(patience, secure.get(TOKEN))) ?? undefined
      // The member has signed in or out while the key store was read. Keep the newer token.
      if (changed.has(TOKEN)) return
      securedToken = token
      if (token) merge({ [TOKEN]: token })
    } catch (reason) {
      log.warn('[APP] Lookup of the token failed:', reason)
    }
  }

  /**
   * False if the key store couldn't be read at launch. The member may then be signed in although `config` has no
   * token.
   */
  const isTokenKnown = (): boolean =>
    !bridge().secure || !!config[TOKEN] || changed.has(TOKEN) || securedToken !== null

  /** Reads the key store again if that failed at launch. Returns whether we now know if the member is signed in. */
  async function findToken(): Promise<boolean> {
    if (!isTokenKnown()) await readToken(RETRY_PATIENCE)
    return isTokenKnown()
  }

  /**
   * When a member deletes the app, an iPhone removes its settings but keeps the token. A token without settings is
   * therefore from an earlier installation. If a copy can't be read, it may still exist, so the member stays signed
   * in.
   */
  async function isNewInstallation(): Promise<boolean> {
    return !!store && !cache.get(store, 'config') && (await phoneCopy) === null
  }

  /** Returns null if the phone has no copy, and `undefined` if it can't be read. */
  const read = (storage: NativeStorage): Promise<unknown> =>
    withTimeout(PATIENCE, storage.get('config')).catch((reason) => {
      log.warn('[APP] Storage lookup failed:', reason)
      return undefined
    })

  /** Reads the copy in the phone's own storage. It outlives the web view's copy and takes precedence over it. */
  async function load(): Promise<void> {
    const { secure, storage } = bridge()
    if (!storage) log.debug('[APP] No permanent storage found.')
    const stored = await phoneCopy
    if (securedToken && isRecord(stored)) delete stored[TOKEN]
    merge(stored)
    loaded = true
    // Also moves a token that was found in the unprotected settings into the key store.
    if (saveWaits || (secure && config[TOKEN] && !securedToken)) save()
  }

  return { config, get, set, remove, save, start, load, isTokenKnown, findToken }
}

function valid(key: string): boolean {
  if (!key) log.warn('[APP] Invalid key provided.')
  return !!key
}
