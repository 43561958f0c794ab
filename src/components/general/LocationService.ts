import { defineStore } from 'pinia'
import { MINUTE } from '@/app/clock/calendar'
import { logger } from '@/app/logger'
import { isRecord } from '@/app/readers'
import { exchange, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { bridge } from '@/bridge'
import { withTimeout } from '@/bridge/withTimeout'
import { knownPlace, placeKey, POSITION_KEY } from './knownPlace'

const log = logger('LocationService')

/** The device's position and whatever else is known about it, such as `city`, `state` and `country`. */
export type Position = Record<string, unknown> & { latitude: number; longitude: number }

/**
 * The server's answer. False: there is no such place. `undefined`: the server can't be asked, and nothing is cached.
 */
export type Found = (Reply & { location: Record<string, unknown> }) | false | undefined

const NETWORK = '/location/ipaddress'

/** Finds out where the device is, and which place a postal code belongs to. */
export const useLocationService = defineStore('LocationService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('location')
  const running = new Map<string, Promise<unknown>>()

  /** Runs one operation per key at a time. Later callers share its result. */
  function once<T>(key: string, operation: () => Promise<T>): Promise<T> {
    const answer = running.get(key) ?? operation().finally(() => running.delete(key))
    running.set(key, answer)
    return answer as Promise<T>
  }

  // ------------------------------------------------------------- the device

  /** Whether the device's position may be read. `force` asks again after the member has refused. */
  async function isEnabled(force = false): Promise<boolean> {
    const { position, platform } = bridge()
    if (!settings.started || !position || settings.battery === 'critical' || settings.geocode === false) {
      return false
    }
    // A browser asks the member when the position is read.
    if (!platform.native) return true
    try {
      const permission = await position.permission()
      if (permission === 'granted') return await position.available()
      if (permission === 'denied' && settings.source === 'iOS') return false
      if (permission === 'denied' && !force) return true
      return (await position.askPermission()) === 'granted'
    } catch (reason) {
      log.warn('[LOC]', reason)
      return false
    }
  }

  /** The device's position, or the last known one. */
  const getLocation = (force = false): Promise<Position | false> =>
    once(POSITION_KEY, async () => {
      const { position } = bridge()
      if (!position) return false
      const isDue = settings.online && cache.isExpired(store, POSITION_KEY)
      if (!force && !isDue) return storedPosition()
      const seconds = typeof settings.geocode === 'number' ? settings.geocode || 15 : 15
      const timeout = seconds * 1000
      try {
        // A browser's time limit doesn't include the time in which its question to the member is open.
        const reading = readPosition(
          await withTimeout(timeout, position.read({ timeout, maximumAge: force ? 0 : 30 * MINUTE })),
        )
        cache.set(store, POSITION_KEY, reading, { maxAge: 10 * MINUTE })
        return reading
      } catch (reason) {
        log.warn('[LOC] No position:', reason)
        return storedPosition()
      }
    })

  const storedPosition = () => cache.get<Position | false>(store, POSITION_KEY, false)

  // ------------------------------------------------------------- the server

  /** The place of a postal code. Without one: the place of the network address. */
  async function checkZip(
    postalcode?: string | null,
    country?: string | null,
    force = false,
  ): Promise<Found> {
    if (typeof postalcode === 'string' && !/^\w/.test(postalcode)) {
      throw new Error('Invalid postal code provided.')
    }
    if (typeof country === 'string' && !/^[A-Z]{2}$/.test(country)) {
      throw new Error('Invalid country selected.')
    }
    if (!postalcode) return find(NETWORK, {}, force)
    const land = country ?? (/^\d+(-\d{4})?$/.test(postalcode) ? 'US' : 'CA')
    const key = `/location/${land}/${postalcode.replace(/\W+/, '')}`.toLowerCase()
    return find(key, { postalcode, country: land }, force)
  }

  /** The place where the device is. */
  const checkLocation = (force = false): Promise<Found> =>
    once('place', async () => {
      if (!(await isEnabled(force))) return false
      const position = await getLocation(force)
      return position ? find(placeKey(position), position, force) : undefined
    })

  async function find(key: string, data: Record<string, unknown>, force: boolean): Promise<Found> {
    const stored = () => cache.get<Found>(store, key)
    if (!force && !(settings.online && cache.isExpired(store, key))) return stored()
    return once(key, async () => {
      const url = `${settings.sslUrl}/javascript/findlocation.cgi`
      try {
        const reply = await exchange({ url, data, isPublic: true })
        const found = isRecord(reply.location) && (reply as Found)
        // A reply with an accuracy was guessed from the network address, so it doesn't confirm the postal code.
        const guessed = found && 'accuracy' in found.location && !('latitude' in data)
        cache.set(store, guessed ? NETWORK : key, found, guessed ? { maxAge: 10 * MINUTE } : {})
        return found
      } catch (reason) {
        log.warn('[LOC] Place not found:', reason)
        return stored()
      }
    })
  }

  const clearCache = () => cache.clear(store)

  return { isEnabled, getLocation, checkZip, checkLocation, getGeodata: knownPlace, clearCache }
})

/** Reads the position from the device's answer. False when it contains none. */
function readPosition(reading: object): Position | false {
  const fields = Object.entries(reading)
    .filter(([, value]) => value !== undefined && !Number.isNaN(value) && typeof value !== 'function')
    .map(([name, value]) => [name, /^-?\d+(\.\d+)?$/.test(value) ? Number(value) : value])
  const position = Object.fromEntries(fields)
  return typeof position.latitude === 'number' && typeof position.longitude === 'number' && position
}
