/*
 * Checks postal codes, positions and permissions against a simulated phone and a stubbed server.
 * The stub notes each request in `asked` before it answers, so a test can tell a cached answer
 * from a new request. Postal codes are noted with the country that the service chose, and
 * positions with their latitude.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { installPhone, type Phone } from '../../../local/phone'
import { useLocationService } from './LocationService'

let phone: Phone
/** The requests that the server received, and its answer for each postal code. */
let asked: string[]
/**
 * The keys have no spaces or hyphens, because the stub strips them: "A1B 2C3" finds `A1B2C3`, but
 * "75001-1234" becomes "750011234" and finds nothing.
 */
const places: Record<string, object> = {
  '75001': { location: { state: 'TX', country: 'US' } },
  A1B2C3: { location: { state: 'NF', country: 'CA' } },
  '99999': { location: { state: 'PA', country: 'US', accuracy: 5000 } },
}

beforeEach(async () => {
  phone = installPhone('google', { locationPermission: 'granted' })
  asked = []
  vi.stubGlobal('fetch', async (address: string) => {
    const { searchParams } = new URL(address)
    const code = searchParams.get('postalcode')
    asked.push(code ? `${searchParams.get('country')} ${code}` : `at ${searchParams.get('latitude')}`)
    // An unknown code leaves `place` undefined. The reply then has no `location`, which the
    // service reports as false.
    const place = code ? places[code.replace(/\W/g, '')] : { location: { state: 'PA', accuracy: 20 } }
    return new Response(JSON.stringify({ ...place, current: '' }))
  })
  useSettingsService().geocode = true
  // `isEnabled` answers false until the settings have started, so tests of the position would fail
  // without this wait.
  await vi.waitUntil(() => useSettingsService().started)
})
afterEach(() => vi.unstubAllGlobals())

const stateOf = async (...zip: Parameters<ReturnType<typeof useLocationService>['checkZip']>) => {
  const found = await useLocationService().checkZip(...zip)
  return found && found.location.state
}

test('a postal code is looked up once a day, in its own country', async () => {
  expect(await stateOf('75001')).toBe('TX')
  expect(await stateOf('A1B 2C3')).toBe('NF')
  expect(await stateOf('75001-1234')).toBe(false)
  await stateOf('75001')
  await stateOf('75001-1234')
  // Three requests for five lookups: the answer "no such place" is cached like a found one.
  // Digits, with or without four more after a hyphen, mean US, and anything else means CA.
  expect(asked).toEqual(['US 75001', 'CA A1B 2C3', 'US 75001-1234'])
  await expect(stateOf('')).rejects.toThrow('Invalid postal code provided.')
  await expect(stateOf('75001', 'us')).rejects.toThrow('Invalid country selected.')
})

test('two postal codes that are looked up together get their own answers', async () => {
  expect(await Promise.all([stateOf('75001'), stateOf('A1B 2C3')])).toEqual(['TX', 'NF'])
})

// The reply for 99999 has an `accuracy` though no position was sent, so the service stores it
// under the network address. The second lookup finds nothing under the postal code and asks again.
test('a guess from the network address is not kept for the postal code', async () => {
  expect(await stateOf('99999')).toBe('PA')
  await stateOf('99999')
  expect(asked).toHaveLength(2)
})

test('offline, the last answer is used', async () => {
  await stateOf('75001')
  phone.online(false)
  expect(await stateOf('75001')).toBe('TX')
  // Undefined means that nobody could be asked. False would claim that the place doesn't exist.
  expect(await stateOf('10001')).toBeUndefined()
})

test('the position comes with its place, and stays known when a later reading fails', async () => {
  const location = useLocationService()
  expect(location.getGeodata()).toBeUndefined()
  await location.checkLocation()
  expect(location.getGeodata()).toEqual({ state: 'PA', accuracy: 20, latitude: 40.4406, longitude: -79.9959 })
  // Forcing skips the check of the cache's age, so the phone is really read and fails. The stored
  // position then answers.
  phone.fail('position.read')
  expect(await location.getLocation(true)).toMatchObject({ latitude: 40.4406 })
})

test('stops waiting for a device that does not report its position', async () => {
  vi.useFakeTimers()
  phone.hold('position.read')
  const found = useLocationService().checkLocation()
  // With `geocode` set to true instead of a number of seconds, the limit is 15 seconds. No
  // position is stored to fall back on, so there is no place to look up and the result is
  // undefined.
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  expect(await found).toBeUndefined()
})

// After a refusal, an unforced call returns true without asking the member again. A forced one
// asks, and only "granted" counts as yes.
test.each([
  ['undecided', false, true],
  ['denied', false, true],
  ['denied', true, false],
  ['granted', false, true],
] as const)(
  'with the permission "%s" and force %s, the position may be read: %s',
  async (permission, force, enabled) => {
    phone.state.locationPermission = permission
    expect(await useLocationService().isEnabled(force)).toBe(enabled)
  },
)

// False comes from `isEnabled`, before a position is read, and differs from the undefined of a
// failed reading.
test('makes no request when locations are switched off', async () => {
  useSettingsService().geocode = false
  expect(await useLocationService().checkLocation()).toBe(false)
  expect(asked).toEqual([])
})
