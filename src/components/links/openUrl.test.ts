/*
 * Checks where a tapped link ends up: on a screen of the app, in a window, in another app or in a
 * popup. Each test installs a simulated phone, opens a link, then reads the location hash, the
 * phone's own lists or the mocks. Popups and usage records are mocked, so nothing waits for an
 * answer from a member.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { tell } from '@/components/layout/popup'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { type PhoneKind, installPhone } from '../../../local/phone'
import { openUrl } from './openUrl'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn(async () => {}) }))
vi.mock('@/components/usage/AnalyticsService', () => {
  // One shared object, so that a test sees the same spies as the code that it runs.
  const analytics = { trackView: vi.fn(), trackEvent: vi.fn() }
  return { useAnalyticsService: () => analytics }
})

const own = location.origin

async function start(kind: PhoneKind) {
  const phone = installPhone(kind)
  phone.bridge.systemBrowser!.openView = undefined
  useSettingsService()
  await vi.advanceTimersByTimeAsync(10)
  return phone
}

async function tap(link: string) {
  // Not awaited, because timers are faked: whatever waits for one goes on only when the next line
  // moves the clock.
  void openUrl(link)
  await vi.advanceTimersByTimeAsync(50)
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.clearAllMocks()
  // The hash outlives a test, so a leftover one could make the next check of a screen pass
  // wrongly.
  location.hash = ''
})

it.each([
  ['mailto:help@qorvanta.example', '#/auth/contact'],
  [`${own}/golf/#/member/teams`, '#/member/teams'],
])('opens %s as a screen, also offline', async (link, hash) => {
  const phone = await start('google')
  phone.online(false)
  await tap(link)
  expect(location.hash).toBe(hash)
})

// In the second link, everything from the space before "color:" is cut off, then the host and the
// missing slash are added.
it.each([
  ['/news/7/', `${own}/news/7/`],
  ['news/7/ color: red', `${own}/news/7/`],
])('opens %j as a page of the web site', async (link, address) => {
  const phone = await start('google')
  await tap(link)
  expect(phone.shown.windows[0]).toMatchObject({ address })
})

it.each(['javascript:alert(1)', 'javascript:alert(1)//rules.pdf', ''])('never opens %j', async (link) => {
  const phone = await start('iphone')
  await tap(link)
  expect([phone.shown.windows, phone.shown.outside]).toEqual([[], []])
})

it('hands a document to the phone, and counts it', async () => {
  const phone = await start('iphone')
  // The ending is matched in any case. The event has the fixed extension "pdf", while the file
  // name keeps its capitals.
  await openUrl('https://a.example/season%20rules.PDF')
  expect(phone.shown.outside).toEqual(['https://a.example/season%20rules.PDF'])
  expect(useAnalyticsService().trackEvent).toHaveBeenCalledExactlyOnceWith('file_download', {
    file_extension: 'pdf',
    file_name: 'season rules.PDF',
    link_url: 'https://a.example/season%20rules.PDF',
    link_domain: 'a.example',
  })
})

it('shows a document as a web page when no app on an Android phone can read it', async () => {
  const phone = await start('google')
  phone.bridge.documents = undefined
  await openUrl('https://a.example/season%20rules.pdf')
  // "%20" is decoded before the address is encoded; otherwise it would arrive here as "%2520".
  expect(phone.shown.windows[0]?.address).toBe(
    `${own}/viewer?url=https%3A%2F%2Fa.example%2Fseason%20rules.pdf`,
  )
})

it.each([
  ['Download failed: #404 NOT_FOUND', 'File Not Found'],
  ['ERROR_INSUFFICIENT_SPACE', 'System Error'],
  ['', 'Download Error'],
])('tells the member why a document did not open: %j', async (message, title) => {
  const phone = await start('google')
  phone.bridge.documents = { canOpen: async () => true, open: () => Promise.reject(new Error(message)) }
  await openUrl('https://a.example/rules.pdf')
  expect(tell).toHaveBeenCalledExactlyOnceWith(title, expect.any(String))
})
