import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { SettingsConstants } from '@/app/settings/SettingsConstants'
import { bridge } from '@/bridge'
import { cleanUp } from './cleanUp'
import { removeAllStores, Store } from './Store'
import { memberStores, storeOptions, storesBelow } from './stores'

export type { Store }

const log = logger('CacheService')

/** The cache of image files is emptied above this size. */
const IMAGE_CACHE_MEGABYTES = 10

export interface EntryOptions {
  /** Lifetime in ms. */
  maxAge?: number
}

/**
 * Why the storage can't be used: "storage" (it is full), "access" (the browser refuses it) or "init" (it is broken).
 */
export class StorageFault extends Error {
  constructor(
    readonly status: 'storage' | 'access' | 'init',
    message: string,
  ) {
    super(message)
  }
}

type AnyStore = Store | null | undefined

/** Data that the app keeps between launches, in named stores. Services open theirs with `openStore`. */
export const useCacheService = defineStore('CacheService', () => {
  const open = new Map<string, Store>()
  /** Cache stores that are cleaned of old entries, with the time of the last clean-up. */
  const tidied = new Map<string, number>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let interrupted = false

  listen('app:paused', () => {
    for (const store of open.values()) store.saveAccessTimes()
    interrupted ||= timer !== undefined
    clearTimeout(timer)
    timer = undefined
  })
  listen('app:active', () => {
    if (interrupted) flush()
  })
  // Also clear the member's cache stores that only an earlier run of the app has opened.
  listen('event:logout', () => memberStores.forEach((name) => clear(initialize(name))))
  window.addEventListener('storage', (event) => {
    for (const store of open.values()) store.forget(event.key)
  })

  /**
   * Opens a store. Returns `undefined` if the device allows no storage; all operations accept that in place of a
   * store.
   */
  function initialize(
    name: string,
    tidy: boolean | EntryOptions = false,
    options: EntryOptions = {},
  ): Store | undefined {
    if (!name) return undefined
    const maxAge = storeOptions(name).maxAge ?? (typeof tidy === 'object' ? tidy : options).maxAge
    try {
      if (!open.has(name)) open.set(name, new Store(name, maxAge))
    } catch (reason) {
      log.warn(`[CACHE:${name}] ERROR: Not initialized!`, reason)
      return undefined
    }
    if (tidy === true) {
      if (!tidied.has(name)) tidied.set(name, -Infinity)
      flush()
    }
    return open.get(name)
  }

  /** Returns a copy of the value, fresh or not. */
  function get<T = unknown>(store: AnyStore, key: string): T | undefined
  function get<T>(store: AnyStore, key: string, fallback: T): T
  function get(store: AnyStore, key: string, fallback?: unknown): unknown {
    if (!usable(store)) return fallback
    log.debug(`[CACHE:${store.name}] Read ${key}`)
    return store.read(key) ?? fallback
  }

  /**
   * Saves the value; null removes it. If the storage is full, less important entries make room. Returns false if saving
   * failed all the same. The former value is then kept.
   */
  function set(store: AnyStore, key: string, value: unknown, options: EntryOptions = {}): boolean {
    if (!usable(store) || !key) return false
    if (value === null || value === undefined) {
      remove(store, key)
      return true
    }
    const done = write(store, key, value, options.maxAge)
    // The former value is now out of date. Keep it for times without a connection, but ask the server again.
    if (!done) setExpired(store, key)
    return done
  }

  function write(store: Store, key: string, value: unknown, maxAge?: number): boolean {
    log.debug(`[CACHE:${store.name}] Write ${key}`)
    const json = JSON.stringify(value)
    try {
      store.write(key, json, maxAge)
      return true
    } catch (reason) {
      log.warn(`[CACHE:${store.name}] Storage failed`, reason)
      if (!isFull(reason)) return false
      makeRoom(store, key, store.growth(key, json))
    }
    try {
      store.write(key, json, maxAge)
      return true
    } catch (reason) {
      log.warn(`[CACHE:${store.name}] Storage failed again`, reason)
      return false
    }
  }

  /** Removes less important entries until `room` characters are free. */
  function makeRoom(store: Store, key: string, room: number): void {
    for (const name of storesBelow(store.name, key)) {
      const other = initialize(name)
      if (other && room > 0) room -= tidyUp(other, room, other === store ? key : undefined)
    }
  }

  /** A missing entry counts as expired. */
  function isExpired(store: AnyStore, key: string): boolean {
    const facts = usable(store) ? store.facts(key) : undefined
    if (!facts) return true
    const now = Date.now()
    // An entry from the future was written while the phone's date was wrong.
    return facts.written > now || (facts.expires !== undefined && now >= facts.expires)
  }

  /** Marks an entry as expired, so that the next request asks the server. Until then the entry can still be read. */
  const setExpired = (store: AnyStore, key: string): void => store?.expire(key)

  /** Returns the removed value. */
  function remove<T = unknown>(store: AnyStore, key: string): T | undefined {
    if (!usable(store)) return undefined
    const value = store.read(key) as T | undefined
    store.remove(key)
    return value
  }

  /** Empties a store, except for entries that exist only on this phone. */
  function clear(store: AnyStore): void {
    if (!usable(store)) return
    store.clear(storeOptions(store.name).spares)
  }

  /** Removes old entries from the cache stores, one second from now. */
  function flush(): void {
    if (timer !== undefined) return
    interrupted = false
    timer = setTimeout(() => {
      timer = undefined
      const pause = SettingsConstants.CACHE_FLUSH_INTERVAL * 60_000
      for (const [name, last] of tidied) if (Date.now() - last >= pause) tidyUp(open.get(name)!)
      tidyImages()
    }, 1000)
  }

  /** Returns the number of characters that this has freed. */
  function tidyUp(store: Store, room?: number, writing?: string): number {
    const kept = storeOptions(store.name).spares
    const freed = cleanUp(store, {
      room,
      isExpired: (key) => isExpired(store, key),
      spares: (key) => key === writing || (kept?.test(key) ?? false),
    })
    if (tidied.has(store.name)) tidied.set(store.name, Date.now())
    log.debug(`[CACHE:${store.name}] Cleaned up: ${freed} characters removed`)
    return freed
  }

  /**
   * Empties all cache stores, also those that the app hasn't opened since its launch. Entries that exist only on this
   * phone are kept.
   */
  function reset(): void {
    removeAllStores((name, key) => storeOptions(name).spares?.test(key) ?? false)
    for (const store of open.values()) store.forget(null)
  }

  return { initialize, get, set, isExpired, setExpired, remove, clear, flush, reset, supported }
})

function usable(store: AnyStore): store is Store {
  if (!store) log.warn('[CACHE] No cache store provided!')
  return !!store
}

/** Checks whether the storage works. Returns false or a `StorageFault` if it doesn't. */
async function supported(): Promise<boolean> {
  const now = Date.now()
  let probe: Store | undefined
  try {
    if (!window.localStorage) return true
    probe = new Store('_test_')
  } catch {
    throw new StorageFault('access', 'Access denied.')
  }
  try {
    probe.write('valid', String(now))
    return new Store('_test_').read('valid') === now
  } catch (reason) {
    if (isFull(reason)) throw new StorageFault('storage', (reason as Error).name)
    throw new StorageFault('init', 'Cannot initialize.')
  } finally {
    probe.clear()
  }
}

function isFull(reason: unknown): boolean {
  const { code, name } = reason as Partial<DOMException>
  return code === 22 || /quota/i.test(name ?? '')
}

function tidyImages(): void {
  const { images } = bridge()
  // The system never deletes files in the app's private folder, so a large cache there does no harm.
  if (!images || images.privateFolder) return
  const limit = Math.round(IMAGE_CACHE_MEGABYTES / (SettingsConstants.DEBUG ? 2 : 1)) * 1_048_576
  if (images.size() >= limit) images.clear().catch((reason) => log.warn('[CACHE] Image cache error:', reason))
}
