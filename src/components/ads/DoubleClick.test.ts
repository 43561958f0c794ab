/*
 * Tests the ad store and the page tags against a fake phone, a fake picture loader and a fake
 * clock. The first two tests take the native path: they queue replies, each request uses up the
 * next one, and the outcome is read from the recorded requests or from the store's `shown` map.
 * The third takes the browser path and plays the vendor's script itself, by running the commands
 * that wait in the queue.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { installPhone, type PhoneKind } from '../../../local/phone'
import { configureAds, slotId } from './configureAds'
import { createPageTags } from './createPageTags'
import { useDoubleClick } from './DoubleClick'
import { DoubleClickProvider } from './DoubleClickProvider'

const picture = (name: string) =>
  `<a href="https://shop.example/"><img src="https://ads.example/${name}"></a>`

beforeEach(() => {
  vi.useFakeTimers()
  // Every picture loads, except those with "broken" in their address.
  vi.stubGlobal(
    'Image',
    class {
      onload?: () => void
      onerror?: () => void
      /**
       * The outcome is reported in a microtask, so handlers that are assigned right after `src`
       * are still called.
       */
      set src(address: string) {
        queueMicrotask(() => (address.includes('broken') ? this.onerror?.() : this.onload?.()))
      }
    },
  )
  // Vitest runs the returned function after each test, so the fake clock and `Image` don't leak
  // into the next one.
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

function start(kind: PhoneKind = 'iphone') {
  const phone = installPhone(kind)
  const replies: { status?: number; body: string; cookies?: string[] }[] = []
  const sent: { address: string; headers: Record<string, string> }[] = []
  phone.bridge.http = {
    async get(address, headers) {
      sent.push({ address, headers })
      // The queued reply overrides the defaults: `{ body: '' }` arrives with status 200 and no
      // cookies.
      return { status: 200, cookies: [], ...replies.shift()! }
    },
  }
  // This has to run before useDoubleClick, which picks its delivery only once, when the store is
  // created. A width of 390 is below 1024 and gives footers of 320x50.
  configureAds(390)
  Object.assign(useSettingsService(), {
    ngDfpAlt: 'https://ads.example/gampad/',
    debug: false,
    source: 'iOS',
  })
  return { replies, sent, ads: useDoubleClick() }
}

it('requests a banner for its slot, and sends the ad server its own cookies back', async () => {
  const { replies, sent, ads } = start()
  // Of these cookies only visitor=7 is kept: `gone=` has no value and deletes, and `=x` has no
  // name and is skipped.
  replies.push({ body: '', cookies: ['visitor=7; Path=/', 'gone=', '=x'] }, { body: '' })
  for (const number of [1, 2]) {
    void ads.runAd(slotId(number))
    await vi.advanceTimersByTimeAsync(250)
  }
  const [first, second] = sent
  // The tile is 2 for slot 1, because slot 0 was defined before it.
  expect(first!.address).toMatch(
    /^https:\/\/ads\.example\/gampad\/adx\?iu=\/.*\/QOR-Footer-App&sz=320x50&c=\d{5}&t=region%3Dqor%26sport%3Dgolf%26game%3Drazevivez%26league%3Dvurazov%26secure%3Dapp%26source%3DiOS&tile=2&u_w=\d+&u_h=\d+&m=text\/html&mob=js$/,
  )
  expect(first!.headers.Cookie).toBe('test_cookie=CheckForPermission')
  expect(second!.headers.Cookie).toBe('visitor=7; test_cookie=CheckForPermission')
})

it('keeps a banner when the next request fails, and closes the place when there is no banner', async () => {
  const { replies, ads } = start()
  const id = slotId(0)
  const shown = []
  for (const reply of [
    { body: picture('a.png') },
    { status: 500, body: picture('b.png') },
    { body: picture('c.png') },
    { body: '' },
    { body: picture('d.png') },
    { body: picture('broken.png') },
  ]) {
    replies.push(reply)
    void ads.refreshAds(id)
    await vi.advanceTimersByTimeAsync(250)
    const banner = ads.shown.get(id)
    // The fifth character from the end is the letter before `.png`. Without a banner the entry is
    // false.
    shown.push(typeof banner === 'object' && banner.image.src.at(-5))
  }
  expect(shown).toEqual(['a', 'a', 'c', false, 'd', false])
})

it("leaves a browser's banners to the vendor's script, and opens the place that has one", () => {
  const { sent } = start()
  DoubleClickProvider.useSimplifiedURLTags(false)
  const rendered = vi.fn()
  const tags = createPageTags(rendered)
  const slot = DoubleClickProvider.slots.get(slotId(1))!
  tags.show(slot)
  tags.show(slot)

  // The vendor's script has loaded and runs the commands that have waited.
  const calls: string[] = []
  let ended = (_event: object) => {}
  const made = { getSlotElementId: () => slot.id, addService: () => made }
  const publisher = {
    setTargeting: () => {},
    enableSingleRequest: () => calls.push('single request'),
    refresh: ([slot]: [unknown]) => calls.push(slot === made ? 'refresh' : 'refresh another'),
    addEventListener: (_name: string, listener: typeof ended) => (ended = listener),
  }
  const queue = window.googletag!.cmd as unknown as (() => void)[]
  Object.assign(window.googletag!, {
    defineSlot: (name: string, size: number[]) => (calls.push(`${name.split('/').at(-1)} ${size}`), made),
    pubads: () => publisher,
    enableServices: () => calls.push('enabled'),
    display: (id: string) => calls.push(id),
  })
  queue.forEach((command) => command())
  // Four slots are defined, so slice(3) drops the first three definitions and keeps the last
  // footer. The second show of the same slot arrives as a refresh.
  expect(calls.slice(3)).toEqual(['QOR-Footer-App 320,50', 'single request', 'enabled', slot.id, 'refresh'])
  ended({ slot: made, isEmpty: false })
  expect(rendered).toHaveBeenCalledWith(slot.id, true)
  expect(sent).toEqual([])
})
