/*
 * Checks how the display mode follows the phone, the web view or an explicit choice, and what it
 * does to the page, the phone's bars and the listeners of `app:theme`. The simulated phone answers
 * asynchronously, so tests call `settle` before they look at the result. Page class and address
 * outlive a test and are cleared before the next one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { broadcast, listen } from '@/app/events'
import { type Phone, installPhone } from '../../../local/phone'
import { useDisplayModeService } from './DisplayModeService'

let phone: Phone
let told: unknown[][]
const settle = () => new Promise((done) => setTimeout(done, 5))

beforeEach(() => {
  document.body.className = ''
  location.hash = ''
  phone = installPhone('google', { dark: false })
  phone.add('theme')
  // Keeps the arguments of each announcement, so `[[]]` means one announcement without arguments.
  told = []
  listen('app:theme', (...name) => void told.push(name))
})
afterEach(() => vi.restoreAllMocks())

async function started() {
  const service = useDisplayModeService()
  // The second call must not announce the mode again; the first test would then see two entries in
  // `told`.
  service.init()
  service.init()
  await settle()
  return service
}

it('starts dark on a dark phone, announces it once, and follows the phone from then on', async () => {
  phone.state.dark = true
  const service = await started()
  expect(document.body.className).toContain('mode-dark')
  expect(phone.shown.statusBar).toMatchObject({ color: '#000000', content: 'light' })
  expect(phone.shown.navigationBar).toEqual({ color: '#000', light: false })
  expect(told).toEqual([[]])

  phone.dark(false)
  expect(phone.shown.statusBar.content).toBe('dark')
  expect([service.getTheme(), document.body.classList.contains('mode-dark')]).toEqual(['lite', false])
  // Changes the phone's state without reporting it, unlike `phone.dark`. The service notices only
  // because it asks again when the app becomes active.
  phone.state.dark = true
  broadcast('app:active')
  await settle()
  expect(service.getTheme()).toBe('dark')
  // One announcement each for the start, the change to light and the change back.
  expect(told).toHaveLength(3)
})

it('asks the web view when the phone gives no answer', async () => {
  phone.fail('theme.isDark')
  expect((await started()).getTheme()).toBe(
    matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'lite',
  )
})

it('keeps the chosen mode when the phone answers later', async () => {
  // The question stays open while the member chooses. The phone is light, so its late answer would
  // replace "dark" if the service still obeyed it.
  phone.hold('theme.isDark')
  const service = await started()
  service.setTheme('dark')
  phone.mend('theme.isDark')
  await settle()
  expect(service.getTheme()).toBe('dark')
})

// Besides names, the service takes a boolean or an object with `matches` or `value`. Whatever it
// doesn't know becomes "lite" with one warning, but undefined gives "lite" silently.
it.each([
  ['splash', 'splash', '#E6964E', '#0C0703'],
  [true, 'dark', '#000000', '#000'],
  [{ matches: false }, 'lite', '#F6A150', '#ECF0F1'],
  [{ value: true }, 'dark', '#000000', '#000'],
  [undefined, 'lite', '#F6A150', '#ECF0F1'],
  ['sepia', 'lite', '#F6A150', '#ECF0F1'],
  [7, 'lite', '#F6A150', '#ECF0F1'],
])('setTheme(%o) gives the mode %s and its bars', async (value, mode, status, navigation) => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  location.hash = '#/member/teams'
  const service = useDisplayModeService()
  service.setTheme(value)
  expect(service.getTheme()).toBe(mode)
  expect(phone.shown.statusBar.color).toBe(status)
  expect(phone.shown.navigationBar.color).toBe(navigation)
  expect(warned).toHaveBeenCalledTimes(value === 'sepia' || value === 7 ? 1 : 0)
})
