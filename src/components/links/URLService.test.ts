/*
 * Runs the URL service against a simulated phone and checks where an address ends up: on a screen
 * of the app, in a window inside it, in another app or nowhere. The tests play the phone's and the
 * member's part themselves, by loading, failing or closing the windows that the phone has
 * recorded. Timers are faked, so a delay passes only when a test advances the clock. Popups and
 * usage statistics are mocks, and their calls are cleared after each test because several tests
 * count them exactly.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { ask, tell } from '@/components/layout/popup'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { type PhoneKind, installPhone } from '../../../local/phone'
import { useURLService } from './URLService'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn(async () => {}) }))
// Each call returns the same object, so a test reads the very spies that the service has called.
vi.mock('@/components/usage/AnalyticsService', () => {
  const analytics = { trackView: vi.fn(), trackEvent: vi.fn() }
  return { useAnalyticsService: () => analytics }
})

const own = location.origin

/**
 * Starts the app on a phone that lacks the system's browser view, so that web pages open in the app's own windows.
 */
async function start(kind: PhoneKind = 'google') {
  const phone = installPhone(kind)
  phone.bridge.systemBrowser!.openView = undefined
  const urls = useURLService()
  await vi.advanceTimersByTimeAsync(10)
  // Tests take these two lists before they open anything, so the phone must add to them in place.
  // A new array would leave the tests with the old one.
  return { phone, urls, windows: phone.shown.windows, outside: phone.shown.outside }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.clearAllMocks()
  // The screen cases all expect the same hash. If it stayed, the next case could pass without any
  // change of screen.
  location.hash = ''
})

describe('an address opens', () => {
  it.each([
    ['#/member/teams', '#/member/teams'],
    ['/member/teams', '#/member/teams'],
    [`${own}/golf/#/member/teams`, '#/member/teams'],
    ['file:///member/teams', '#/member/teams'],
  ])('as a screen: %s', async (address, hash) => {
    const { urls } = await start()
    await expect(urls.open(address)).resolves.toBe(true)
    // `open` resolves without waiting for the change of screen, so the hash is checked a moment
    // later.
    await vi.advanceTimersByTimeAsync(1)
    expect(location.hash).toBe(hash)
  })

  it.each([
    `${own}/news/?a=secret`,
    'https://www.qorvanta.example/help',
    `http://${location.hostname}:3001/post`,
  ])('inside the app: %s', async (address) => {
    const { urls, windows } = await start()
    void urls.open(address)
    // Nothing is awaited before this check: online and without a browser view, the service opens
    // the window during the call itself.
    expect(windows.map((page) => page.address)).toEqual([address])
  })

  // The first three carry a familiar path or host name in the fragment, at the start of a longer
  // host or in the query. None of these makes a page the app's own.
  it.each([
    'https://elsewhere.example/#/member/teams',
    'https://www.qorvanta.example.elsewhere.example/',
    'https://elsewhere.example/?from=www.qorvanta.example',
    'tel:18005550142',
    'market://details?id=com.qorvanta.golf',
  ])('outside the app: %s', async (address) => {
    const { urls, outside } = await start()
    const opened = urls.open(address)
    expect(outside).toEqual([address])
    // Stands for the member's return to the app. Until then the promise stays open.
    broadcast('app:active')
    await expect(opened).resolves.toBe(true)
  })

  // `open` trims an address before judging it, so a leading space makes no difference. "teams"
  // lacks the slash that lets "/member/teams" open as a screen.
  it.each([
    '',
    null,
    'javascript:alert(1)',
    ' JavaScript:alert(1)',
    'data:text/html,hi',
    'content://contacts',
    'teams',
  ])('not at all: %s', async (address) => {
    const { urls, windows, outside } = await start()
    await expect(urls.open(address)).resolves.toBe(false)
    expect([...windows, ...outside]).toEqual([])
  })

  it('in the browser view if the phone has one, otherwise in its usual place', async () => {
    const phone = installPhone('google')
    const urls = useURLService()
    const opened = urls.open('https://elsewhere.example/')
    await vi.advanceTimersByTimeAsync(10)
    expect(phone.shown.windows[0]).toMatchObject({ kind: 'view', visible: true })
    phone.shown.windows[0]!.close()
    await expect(opened).resolves.toBe(true)

    // When the view fails, the same call goes on to the next way. This address belongs to another
    // site, so it leaves the app.
    phone.fail('systemBrowser.openView')
    void urls.open('https://elsewhere.example/')
    await vi.advanceTimersByTimeAsync(10)
    expect(phone.shown.outside).toEqual(['https://elsewhere.example/'])
  })
})

it('reports when the page has loaded, and resolves when the member closes it', async () => {
  const { urls, windows } = await start()
  const notify = vi.fn()
  const opened = urls.open(`${own}/golf/register/`, { notify })
  windows[0]!.load()
  expect(notify).toHaveBeenCalledExactlyOnceWith('loaded')
  // The page has already loaded, so this error belongs to a part of it or to the next page. Don't close the window:
  // the member may be filling in a form.
  windows[0]!.fail()
  expect(tell).not.toHaveBeenCalled()
  windows[0]!.close()
  await expect(opened).resolves.toBe(true)
})

it('signs in on a hidden page first, then shows the page itself', async () => {
  const { urls, windows } = await start()
  const form = { email: 'ann@a.example', password: 'secret' }
  const signIn = urls.open(`${own}/scripts/authenticate.cgi`, {
    hidden: true,
    form,
    // Canceling rejects the promise but leaves the hidden window open, until the next page
    // replaces it.
    notify: () => urls.cancel(),
  })
  expect(windows[0]).toMatchObject({ form, visible: false })
  windows[0]!.load()
  await expect(signIn).rejects.toThrow('Canceled.')

  const shown = urls.open(`${own}/golf/register/?a=token`)
  expect(windows[0]!.closed).toBe(true)
  expect(windows[1]).toMatchObject({ visible: true, closed: false })
  windows[1]!.close()
  await expect(shown).resolves.toBe(true)
  // Only the second visit counts, since posted forms aren't recorded. The token is missing because
  // the query is cut off.
  expect(useAnalyticsService().trackView).toHaveBeenCalledExactlyOnceWith({ location: '/golf/register/' })
})

it('tells the member when the page cannot be loaded', async () => {
  const { urls, windows } = await start()
  const opened = urls.open(`${own}/gone`)
  // Unlike in the test of a loaded page, the error comes before any load, so the window closes and
  // the member gets a message.
  windows[0]!.fail()
  await expect(opened).resolves.toBe(false)
  expect(windows[0]!.closed).toBe(true)
  expect(tell).toHaveBeenCalledWith('Page Not Found', 'Sorry, the selected content is no longer available.')
})

it('on iOS, counts a page as loaded soon after it has begun to load', async () => {
  const { phone, urls } = await start('iphone')
  const signals: (() => void)[] = []
  const ignore = () => () => {}
  // This window reports only that loading has begun, never that it has finished, so "loaded" can
  // come only from the service's own timer.
  phone.bridge.inAppBrowser!.open = () => ({
    show: () => {},
    close: () => {},
    onLoadStart: (listener) => (signals.push(() => listener('')), () => {}),
    onLoadStop: ignore,
    onLoadError: ignore,
    onExit: ignore,
  })
  const notify = vi.fn()
  void urls.open(`${own}/golf/`, { notify })
  signals[0]!()
  // The limit is 750 ms from the start of loading: nothing at 749, "loaded" one millisecond later.
  await vi.advanceTimersByTimeAsync(749)
  expect(notify).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(notify).toHaveBeenCalledWith('loaded')
})

describe('offline', () => {
  it('opens once a retry finds the connection', async () => {
    const { phone, urls, outside } = await start()
    phone.online(false)
    const notify = vi.fn()
    vi.mocked(ask)
      .mockResolvedValueOnce('retry')
      .mockImplementationOnce(async () => {
        // The connection returns during the second question. The first retry still finds the phone
        // offline and is reported to the caller; the second succeeds, so `notify` gets "retry"
        // just once.
        phone.state.connection = 'wifi'
        return 'retry'
      })
    void urls.open('https://elsewhere.example/a?b#c', { notify })
    await vi.advanceTimersByTimeAsync(10)
    expect(notify).toHaveBeenCalledExactlyOnceWith('retry')
    expect(outside).toEqual(['https://elsewhere.example/a?b#c'])
    // The phone receives the full address, but the record leaves out "?b#c".
    expect(useAnalyticsService().trackEvent).toHaveBeenCalledExactlyOnceWith('click', {
      link_url: 'https://elsewhere.example/a',
      link_domain: 'elsewhere.example',
      outbound: true,
    })
  })

  it('opens nothing when the member gives up', async () => {
    const { phone, urls, outside } = await start()
    phone.online(false)
    vi.mocked(ask).mockImplementationOnce(async () => {
      // The connection is back by the time of the answer, yet "cancel" decides: nothing opens.
      phone.online(true)
      return 'cancel'
    })
    await expect(urls.open('https://elsewhere.example/')).resolves.toBe(false)
    expect(outside).toEqual([])
  })
})
