import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import type { Found, Position } from './LocationService'

/** Cache key of the device's last position. */
export const POSITION_KEY = '/location/coords'

/** Cache key of the place at a position. Rounded to about 110 m, so that nearby positions share one request. */
export const placeKey = ({ latitude, longitude }: Position): string =>
  `/location/${latitude.toFixed(3)}/${longitude.toFixed(3)}`

/**
 * The last known position of the device and its place, without a request. Every sign-in sends it, so it stands apart
 * from `LocationService`: the first screens don't have to load that.
 */
export function knownPlace(): Position | undefined {
  const cache = useCacheService()
  const store = openStore('location')
  const position = cache.get<Position | false>(store, POSITION_KEY, false)
  if (!position) return undefined
  const place = cache.get<Found>(store, placeKey(position))
  return { ...(place && place.location), ...position }
}
