/*
 * Installs a simulated phone, runs the startup code on it and reads the outcome from the body
 * classes, the phone's status bar and the bridge. The ad slots depend on a page width instead.
 * Body classes and address are shared by all tests, so they are cleared after each one.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { configureAds } from '@/components/ads/configureAds'
import { DoubleClickProvider } from '@/components/ads/DoubleClickProvider'
import { type Phone, type PhoneKind, installPhone } from '../../local/phone'
import { stylePlatform } from './stylePlatform'

afterEach(() => {
  document.body.className = ''
  location.hash = ''
})

function start(kind: PhoneKind, version: string): Phone {
  const phone = installPhone(kind)
  // Has to come before `stylePlatform`, which parses the version when called: "8.0.0" becomes 8,
  // which is neither below 8 nor at least 12, so no class is set.
  phone.bridge.platform.version = version
  stylePlatform()
  return phone
}

it.each<[PhoneKind, string, string]>([
  ['google', '7.1', 'tabs-top'],
  ['google', '8.0.0', ''],
  ['google', '12', 'theme-material-you'],
  ['amazon', '12', ''],
])('%s with Android %s gets the classes "%s"', (kind, version, classes) => {
  start(kind, version)
  expect(document.body.className).toBe(classes)
})

it.each([
  ['', '', '#E6964E'],
  ['#/member/teams', '', '#F6A150'],
  ['#/member/teams', 'mode-dark', '#000000'],
])('sets the color of the status bar at "%s" %s', (address, mode, color) => {
  location.hash = address
  // The mode must be on the body first, because `stylePlatform` reads it there to choose the look
  // of the bars.
  document.body.className = mode
  expect(start('google', '14').shown.statusBar.color).toBe(color)
})

it('removes an image cache that fails to start', async () => {
  const phone = installPhone('iphone')
  phone.fail('images.start')
  stylePlatform()
  await vi.waitFor(() => expect(phone.bridge.images).toBeUndefined())
})

it.each([
  [1023, 'Footer-App', [320, 50]],
  [1024, 'Footer-Tablet', [728, 90]],
])('a page %i pixels wide has the ad slots of %s', (width, name, size) => {
  installPhone('google')
  configureAds(width)
  // Relies on the order of the slots: the content ad comes first.
  const [content, ...footers] = DoubleClickProvider.slots.values()
  expect(content).toMatchObject({ size: [300, 250] })
  expect(footers).toHaveLength(3)
  for (const slot of footers) expect(slot).toMatchObject({ name: expect.stringContaining(name), size })
})
