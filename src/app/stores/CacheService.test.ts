/*
 * Runs the cache service against local storage with a fake clock that the tests move by hand. Many
 * tests write through the service, then put a new Pinia in place: what the service held in memory
 * is gone, and only what reached local storage can be read back. Tests of a full or refusing
 * storage replace the global with a proxy, after any writes that prepare the case. The hooks at
 * the top undo both the clock and the proxy.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { useCacheService } from './CacheService'
import { openStore } from './openStore'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

const restart = () => setActivePinia(createPinia())
/**
 * Moves the clock without running timers, so a clean-up that is waiting for its second stays
 * pending. `vi.advanceTimersByTime` does both.
 */
const later = (ms: number) => vi.setSystemTime(Date.now() + ms)

/** Replaces some operations of the browser's local storage. */
function changeStorage(own: Partial<Storage>) {
  const real = localStorage
  const get = (_: Storage, name: keyof Storage) => {
    const member = own[name] ?? real[name]
    // The browser's storage methods reject a proxy as `this`, so they are bound to the storage
    // beneath.
    return typeof member === 'function' ? member.bind(real) : member
  }
  // With only a `get` trap, `Object.keys(localStorage)` still lists the stored items.
  vi.stubGlobal('localStorage', new Proxy(real, { get } as ProxyHandler<Storage>))
  return real
}

function limitStorage(characters: number) {
  const real = changeStorage({
    setItem(key, value) {
      const others = Object.keys(real).filter((other) => other !== key)
      const used = others.reduce((sum, other) => sum + real.getItem(other)!.length, 0)
      if (used + value.length > characters) throw new DOMException('Full', 'QuotaExceededError')
      real.setItem(key, value)
    },
  })
}

function refuse(): never {
  throw new DOMException('Refused', 'SecurityError')
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2023, 7, 23) })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('returns copies, and can still read an entry after it has expired', () => {
  const cache = useCacheService()
  const live = openStore('live')
  cache.set(live, 'feed', { teams: [{ id: 7 }] })
  cache.get<{ teams: object[] }>(live, 'feed')!.teams.pop()
  expect(cache.isExpired(live, 'feed')).toBe(false)
  later(15_000)
  expect(cache.isExpired(live, 'feed')).toBe(true)
  restart()
  expect(useCacheService().get(openStore('live'), 'feed')).toEqual({ teams: [{ id: 7 }] })
})

it('remembers expired entries after a restart, until they are written again', () => {
  const [cache, game] = [useCacheService(), openStore('game')]
  for (const key of ['old', 'new', 'other']) cache.set(game, key, key)
  cache.setExpired(game, 'old')
  cache.setExpired(game, 'new')
  later(1000)
  cache.set(game, 'new', 'newer')
  restart()
  const expired = (key: string) => useCacheService().isExpired(openStore('game'), key)
  expect([expired('old'), expired('new'), expired('other'), expired('absent')]).toEqual([
    true,
    false,
    false,
    true,
  ])
})

it('asks again for what was written while the phone had a wrong date', () => {
  const [cache, game] = [useCacheService(), openStore('game')]
  later(30 * DAY)
  cache.set(game, 'key', 'old')
  // The expiry is now 30 days and four hours ahead. The entry counts as expired only because its
  // time of writing lies in the future.
  later(-30 * DAY)
  expect([cache.isExpired(game, 'key'), cache.get(game, 'key')]).toEqual([true, 'old'])
})

it('treats damaged entries as missing', () => {
  localStorage.setItem('qor/players', '{"all":17')
  // The times before the semicolon are intact, so the entry is found. Parsing the rest then fails,
  // and `get` removes it.
  localStorage.setItem('qor/players/all', '1700000000000,;[{"id":33')
  const cache = useCacheService()
  const store = cache.initialize('players')
  expect(cache.get(store, 'all')).toBeUndefined()
  expect(cache.isExpired(store, 'all')).toBe(true)
})

it('accepts a missing store', () => {
  const cache = useCacheService()
  changeStorage({ getItem: refuse })
  const store = openStore('game')
  expect([cache.set(store, 'key', 1), cache.get(store, 'key', 5), cache.isExpired(store, 'key')]).toEqual([
    false,
    5,
    true,
  ])
})

describe('the clean-up', () => {
  const cleanUp = () => vi.advanceTimersByTime(1000)
  const kept = (keys: string[]) => keys.filter((key) => useCacheService().get(openStore('live'), key))

  it('removes entries that were not used for 30 days, expired or not', () => {
    const [cache, live] = [useCacheService(), openStore('live')]
    cache.set(live, 'forgotten', 1, { maxAge: 99 * DAY })
    cache.set(live, 'read', 1)
    later(20 * DAY)
    cache.get(live, 'read')
    cache.set(live, 'written', 1)
    // Pausing saves the access times. Without this, the read on day 20 would be lost at the
    // restart, and `read` would count as last used on day 0.
    broadcast('app:paused')
    later(11 * DAY)
    restart()
    openStore('live')
    cleanUp()
    // On day 31 the limit is day 1: `forgotten` goes although it lasts 99 days, and the others
    // stay although they expired after 15 seconds.
    expect(kept(['forgotten', 'read', 'written'])).toEqual(['read', 'written'])
  })

  it('keeps the entries that the member used last, even after a long absence', () => {
    const [cache, live] = [useCacheService(), openStore('live')]
    cache.set(live, 'early', 1)
    later(11 * MINUTE)
    cache.set(live, 'late', 1)
    later(5 * MINUTE)
    cache.set(live, 'last', 1)
    later(40 * DAY)
    // The last use was at minute 16, so the limit is minute 6: `early` at 0 goes, `late` at 11
    // stays.
    cleanUp()
    expect(kept(['early', 'late', 'last'])).toEqual(['late', 'last'])
  })

  it('waits while the app is paused', () => {
    const [cache, live] = [useCacheService(), openStore('live')]
    cache.set(live, 'old', 1)
    later(31 * DAY)
    // This becomes the newest use. With `old` alone, the rule about the last ten minutes of use
    // would keep it.
    cache.set(live, 'new', 1)
    broadcast('app:paused')
    vi.advanceTimersByTime(5000)
    // Looks into the storage directly, because `cache.get` would renew the access time and so keep
    // the entry.
    expect(localStorage.getItem('qor/live/old')).not.toBeNull()
    broadcast('app:active')
    cleanUp()
    expect(localStorage.getItem('qor/live/old')).toBeNull()
  })
})

describe('a full storage', () => {
  it('removes the entries that expire first, but never unsent changes', () => {
    const [cache, messages] = [useCacheService(), openStore('messages')]
    vi.advanceTimersByTime(1000)
    cache.set(messages, '/messages/7/queue', 'x'.repeat(100), { maxAge: 1 })
    cache.set(messages, 'soon', 'x'.repeat(100), { maxAge: MINUTE })
    cache.set(messages, 'late', 'x'.repeat(100), { maxAge: 2 * MINUTE })
    // Each text takes 130 characters: two times of 13 digits, two separators and 102 of JSON.
    // Three fit into 450, but a fourth would make 520, so one must go.
    limitStorage(450)
    expect(cache.set(messages, 'new', 'x'.repeat(100))).toBe(true)
    expect(['/messages/7/queue', 'soon', 'late'].map((key) => !!cache.get(messages, key))).toEqual([
      true,
      false,
      true,
    ])
  })

  it('gives an order the room of news and old scores, but keeps the settings', () => {
    const cache = useCacheService()
    const names = ['settings', 'boxscore', 'gamenews', 'orders'] as const
    const [settings, scores, news, orders] = names.map(openStore)
    cache.set(settings, 'config', 'x'.repeat(100))
    for (const week of [1, 2]) {
      cache.set(scores, `week${week}`, 'x'.repeat(100))
      // Box scores have no lifetime, so they go by last use. The minute in between makes `week1`
      // the older one.
      later(MINUTE)
    }
    cache.set(news, 'news', 'x'.repeat(100))
    // The texts take 117 + 2 × 117 + 130 = 481 characters, and the order needs 217. Without the
    // news that makes 568, still too many; without `week1` as well, 451.
    limitStorage(540)
    restart()
    expect(useCacheService().set(orders, 'orders', 'x'.repeat(200))).toBe(true)
    const kept = Object.keys(localStorage).filter((item) => item.split('/').length > 2)
    expect(kept.sort()).toEqual(['qor/boxscore/week2', 'qor/orders/orders', 'qor/settings/config'])
  })

  it('keeps the former value when there is no room for the new one', () => {
    const [cache, settings] = [useCacheService(), openStore('settings')]
    cache.set(settings, 'config', { teamid: 7 })
    // The new text needs 317 characters and is refused. Marking the former entry as expired takes
    // only 28, so that write succeeds.
    limitStorage(200)
    expect(cache.set(settings, 'config', 'x'.repeat(300))).toBe(false)
    // The app must ask the server again, because the former value is out of date.
    expect(cache.isExpired(settings, 'config')).toBe(true)
    restart()
    expect(useCacheService().get(openStore('settings'), 'config')).toEqual({ teamid: 7 })
  })

  it('is reported differently from a storage that is switched off', async () => {
    const { supported } = useCacheService()
    await expect(supported()).resolves.toBe(true)
    limitStorage(5)
    await expect(supported()).rejects.toMatchObject({ status: 'storage' })
    changeStorage({ getItem: refuse })
    await expect(supported()).rejects.toMatchObject({ status: 'access' })
  })

  it('can be emptied, including stores that are not open', () => {
    useCacheService().set(openStore('players'), 'key', 1)
    localStorage.setItem('foreign', 'stays')
    restart()
    const game = openStore('game')
    useCacheService().set(game, 'key', 1)
    useCacheService().reset()
    expect([useCacheService().get(game, 'key'), Object.keys(localStorage)]).toEqual([undefined, ['foreign']])
  })

  it('keeps open orders and unsent message changes when it is emptied', () => {
    const [orders, messages] = [openStore('orders'), openStore('messages')]
    // The key has slashes of its own. `reset` takes the store's name up to the first slash after
    // `qor/` and joins the rest again, so the pattern for queues still matches.
    const queue = '/messages/1501/queue'
    for (const key of [queue, '/messages/1501']) useCacheService().set(messages, key, [7])
    useCacheService().set(orders, 'orders', [7])
    useCacheService().reset()
    restart()
    const kept = (name: 'orders' | 'messages', key: string) => useCacheService().get(openStore(name), key)
    expect([kept('orders', 'orders'), kept('messages', queue)]).toEqual([[7], [7]])
    expect(kept('messages', '/messages/1501')).toBeUndefined()
  })

  it('loses the member’s own stores at sign-out, even if they were not open', () => {
    const own = ['messages', 'teams', 'boxscore', 'reports', 'livestandings', 'live', 'fantasybucks'] as const
    const names = [...own, 'players'] as const
    for (const name of names) useCacheService().set(openStore(name), 'key', 1)
    restart()
    // The service listens for the sign-out only once it has been created, so the new Pinia needs
    // this call before the broadcast.
    useCacheService()
    broadcast('event:logout')
    expect(names.filter((name) => useCacheService().get(openStore(name), 'key'))).toEqual(['players'])
  })
})
