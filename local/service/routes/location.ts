import { places, type Place } from '../data/places'
import type { Answer, Ask, Route } from '../types'

export const routes: Route[] = [
  { method: 'GET', path: '/javascript/findlocation.cgi', needs: 'open', answer: find },
]

/**
 * Finds a place by position or postal code. If there is none, `location` is missing in the reply: the app would
 * ignore an error.
 */
function find({ params }: Ask): Answer {
  const found = params.has('latitude') ? nearest(params) : byPostalCode(params.get('postalcode'))
  if (!found) return {}
  const { postalcode: _, ...location } = found
  return { location }
}

/** Finds a place by postal code. If none was typed, guesses the place from the network address. */
function byPostalCode(typed: string | null): Place | undefined {
  if (!typed) return places.find((place) => place.accuracy)
  const wanted = plain(typed)
  const find = (code: string) => places.find(({ postalcode }) => plain(postalcode) === code)
  // A long US zip code has four extra digits. Ignore them.
  return find(wanted) ?? (/^\d{9}$/.test(wanted) ? find(wanted.slice(0, 5)) : undefined)
}

function plain(postalcode: string): string {
  return postalcode.replace(/\W/g, '').toUpperCase()
}

function nearest(params: URLSearchParams): Place | undefined {
  const at = [Number(params.get('latitude')), Number(params.get('longitude'))] as const
  const distance = ({ latitude, longitude }: Place) => Math.hypot(latitude - at[0], longitude - at[1])
  const [closest] = [...places].sort((one, other) => distance(one) - distance(other))
  return closest && distance(closest) < 1 ? closest : undefined
}
