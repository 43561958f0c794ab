/*
 * Runs the analytics service on a fake clock and reads what arrives in `window.dataLayer`.
 * `beforeEach` sets up a measurement id, keeps the library's script out of the page and lets
 * requests fail, so nothing leaves the test. `launch` then creates the service and waits until its
 * trackers have started. After that a test records something, moves the clock past the one-second
 * delay and compares the result of `sent`.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge, installBridge } from '@/bridge'
import { useAnalyticsService } from './AnalyticsService'

/**
 * The app's name and the game's title, which are added to page titles that don't name the app yet.
 */
const NAME = 'QOR Golf Razevi Vez'

/** The records that the tag library has received, without the settings from its start. */
const sent = () =>
  (window.dataLayer ?? [])
    .map((command) => [...(command as unknown[])])
    .filter(([kind, name]) => kind === 'event' || (kind === 'set' && typeof name === 'object'))
    .slice(4)
    .map(([kind, name, data]) => (kind === 'set' ? name : data === undefined ? name : [name, data]))

/**
 * Must run after the environment is stubbed. The clock is moved by 0 ms twice: once to let the
 * start reach its import, and once to let it finish after the import has settled.
 */
async function launch() {
  const settings = useSettingsService()
  const analytics = useAnalyticsService()
  await vi.advanceTimersByTimeAsync(0)
  // The library's code is loaded when it is needed.
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(0)
  return { settings, analytics, site: settings.baseUrl }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubEnv('VITE_MEASUREMENT_ID', 'M-1')
  vi.spyOn(document.head, 'append').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(window, 'fetch').mockRejectedValue(new Error('No server.'))
  // The list is global and would outlast a test. Old commands in it would upset the cut of four in
  // `sent`.
  delete window.dataLayer
})

describe('sending', () => {
  // The second event restarts the delay at 900 ms. Nothing has gone out at 1800 ms, and both go at
  // 1900 ms.
  it('sends several records together, a second after the last one', async () => {
    const { analytics } = await launch()
    analytics.trackEvent('one')
    await vi.advanceTimersByTimeAsync(900)
    analytics.trackEvent('two')
    await vi.advanceTimersByTimeAsync(900)
    expect(sent()).toEqual([])
    await vi.advanceTimersByTimeAsync(100)
    expect(sent()).toEqual([
      ['one', {}],
      ['two', {}],
    ])
  })

  it('keeps the 20 newest while offline and sends them at once when online', async () => {
    const { settings, analytics } = await launch()
    settings.setOnline(false)
    // Of 25 events the first five are pushed out, so event 6 is the oldest one left.
    for (let i = 1; i <= 25; i++) analytics.trackEvent(`event ${i}`)
    await vi.advanceTimersByTimeAsync(5000)
    settings.setOnline(true)
    await vi.advanceTimersByTimeAsync(0)
    expect(sent()).toHaveLength(20)
    expect(sent()[0]).toEqual(['event 6', {}])
  })

  it('waits for five records on a low battery, and for power on a critical one', async () => {
    const { settings, analytics } = await launch()
    settings.battery = 'low'
    for (let i = 0; i < 4; i++) analytics.trackEvent('event')
    await vi.advanceTimersByTimeAsync(5000)
    expect(sent()).toHaveLength(0)
    // The fifth record makes sending worthwhile and starts the timer. The critical battery must
    // then cancel a timer that is already running.
    analytics.trackEvent('event')
    settings.battery = 'critical'
    broadcast('battery:critical')
    await vi.advanceTimersByTimeAsync(5000)
    expect(sent()).toHaveLength(0)
    settings.battery = 8
    broadcast('battery:ok')
    await vi.advanceTimersByTimeAsync(0)
    expect(sent()).toHaveLength(5)
  })
})

it('names the page that led to each view', async () => {
  const { analytics, site } = await launch()
  const referrers: unknown[] = []
  // The second "/x/" repeats the page, so it names the home page again and not itself. After that
  // each view names the page before it.
  for (const page of ['/x/', '/x/', '/y/', '/x/']) {
    analytics.trackView({ location: page, title: 'Qorvanta' })
    await vi.advanceTimersByTimeAsync(1000)
    // A view leaves its parameters and then its event, so the parameters are the last record but
    // one.
    referrers.push((sent().at(-2) as Record<string, unknown>).page_referrer)
  }
  const home = `${site}/golf/razevivez/`
  expect(referrers).toEqual([home, home, `${site}/x/`, `${site}/y/`])
})

// Tries three ways out: the query and hash of a page's address, an address in an event's data, and
// an address inside an error's text.
it('never sends a token', async () => {
  const { analytics, site } = await launch()
  analytics.trackView({ location: '/myaccount/recover/?a=secret#a=secret', title: 'Forgot Password' })
  analytics.trackEvent('click', { link_url: 'https://other.example/page?a=secret', outbound: true })
  analytics.trackError(new Error('Failed: https://game.example/x?game=40&a=secret'))
  await vi.advanceTimersByTimeAsync(1000)
  expect(JSON.stringify(sent())).not.toContain('secret')
  expect(sent()[0]).toMatchObject({
    page_location: `${site}/myaccount/recover/`,
    page_title: `Forgot Password - ${NAME}`,
  })
})

it('sends the amounts of a sale as numbers, and converts them in the given record, too', async () => {
  const { analytics } = await launch()
  // `items` is a single object and has no quantity, so the sale must come out with a list of one
  // item and a quantity of 1.
  const sale = {
    id: '77',
    total: '19.95',
    items: { id: 5, sku: 'T0010', name: 'Ten trades', category: 'Trades: Packs', price: '19.95' },
  }
  analytics.trackSale(sale)
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent()).toMatchObject([
    [
      'purchase',
      {
        transaction_id: '77',
        value: 19.95,
        items: [
          { item_id: 'T0010', item_category: 'Packs', item_category2: 'Trades', quantity: 1, index: 0 },
        ],
      },
    ],
  ])
  expect(sale).toMatchObject({ total: 19.95, items: [{ price: 19.95, quantity: 1 }] })
})

// 147 characters and three dots make the limit of 150. In the last row the text is cut after the
// last "Uncaught Error:", not after the first.
it.each([
  ['a long text', 'x'.repeat(200), `${'x'.repeat(147)}...`],
  ['the first line of a stack', 'TypeError: no\n  at f (app.js:1:1)', 'TypeError: no'],
  [
    'a script below the web folder',
    'file:///data/23.08.23/www/components/a/b.js:7 - no',
    'components/a/b.js:7 - no',
  ],
  ['what follows the last announcement', 'Uncaught Error: Uncaught Error:  no', 'no'],
])('records %s', async (_, error, description) => {
  const { analytics } = await launch()
  analytics.trackError(error)
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent()).toEqual([['exception', { description, fatal: false }]])
})

it('records an error that nobody caught as fatal', async () => {
  await launch()
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  window.onerror!('no', 'https://localhost/js/app.js', 12)
  // This second error arrives before the first is finished and is dropped, so there is one record
  // and one line in the log.
  window.onerror!('while the first is being dealt with', '', 1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent()).toEqual([['exception', { description: 'js/app.js:12 - no', fatal: true }]])
  expect(log).toHaveBeenCalledOnce()
})

it("falls back to the page's library when the phone's tracker doesn't start", async () => {
  const enable = vi.fn().mockRejectedValue('Not today.')
  const phone = bridge()
  // Registered before the bridge is replaced, so the real one comes back even if the test fails.
  onTestFinished(() => installBridge(phone))
  installBridge({ ...phone, eventTracker: { enable } as never })
  const { analytics } = await launch()
  analytics.trackEvent('event')
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(1000)
  expect(enable).toHaveBeenCalledOnce()
  expect(sent()).toEqual([['event', {}]])
})

it('records nothing when no tracker is set up', async () => {
  // Replaces the id from `beforeEach`. Having no tracker isn't a failure: no list is created and
  // no warning is logged.
  vi.stubEnv('VITE_MEASUREMENT_ID', '')
  const { analytics } = await launch()
  analytics.trackEvent('event')
  await vi.advanceTimersByTimeAsync(2000)
  expect(window.dataLayer).toBeUndefined()
  expect(console.warn).not.toHaveBeenCalled()
})
