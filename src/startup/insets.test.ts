/*
 * Tests the inset corrections in two ways: `withNavigationBar` as a pure function on a table of
 * cases, and `followInsets` against a simulated phone, by reading the CSS variables it writes on
 * the root element. Timers are fake, so that the waits for the keyboard can be stepped through.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Insets } from '@/bridge'
import { installPhone } from '../../local/phone'
import { followInsets, withNavigationBar } from './insets'

const { style } = document.documentElement
const written = () =>
  ['top', 'right', 'bottom', 'left'].map((side) => style.getPropertyValue(`--ion-safe-area-${side}`))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  // The root element outlives a test, so variables left on it would show up in the next one.
  style.cssText = ''
})

it.each<[string, Insets, Insets]>([
  ['is correct already', { bottom: 48 }, { bottom: 48 }],
  [
    'rotated: the page already ends at the bar on the right',
    { right: 48, bottom: 0 },
    { right: 0, bottom: 0 },
  ],
  ['rotated the other way', { left: '47.6', right: 30 }, { left: 0, right: 30 }],
  ['missing at the bottom', { top: 24, bottom: 0, mode: 'app' }, { top: 24, bottom: 48, mode: 'app' }],
  ['a film that covers the whole screen', { bottom: 0, mode: 'film' }, { bottom: 0, mode: 'film' }],
  ['a notch beside no bar', { left: 30, bottom: 0 }, { left: 30, bottom: 0 }],
])('navigation bar of 48: %s', (_case, reported, right) => {
  // For example, `'47.6'` on the left rounds to 48, equals the bar and becomes 0, while 30 on the
  // right stays.
  expect(withNavigationBar(reported, 48)).toEqual(right)
})

it('ignores values that aren’t lengths', async () => {
  const phone = installPhone('google', { insets: { top: '24.6', right: 0, bottom: 24, left: 'wide' } })
  phone.add('safeArea')
  await followInsets()
  // `24.6` is rounded and 0 is written as a length, but `wide` yields no number and leaves its
  // variable unset.
  expect(written()).toEqual(['25px', '0px', '24px', ''])
  phone.insets({ top: -3, right: '', bottom: 30 })
  await vi.advanceTimersByTimeAsync(0)
  expect(written()).toEqual(['25px', '0px', '30px', ''])
})

it('reads the insets again when the keyboard has stopped moving', async () => {
  const phone = installPhone('google')
  phone.add('safeArea')
  await followInsets()
  phone.keyboard('moving')
  phone.insets({ top: 48, bottom: 336 })
  // Still within the half second that `apply` waits for the keyboard, so 336 hasn't been written.
  await vi.advanceTimersByTimeAsync(200)
  expect(written()[2]).toBe('24px')
  phone.state.insets = { top: 48, bottom: 24 }
  phone.keyboard('closed')
  // One polling step of 50 ms lets the wait end; the insets are then read afresh from the phone
  // and the 336 is dropped.
  await vi.advanceTimersByTimeAsync(50)
  expect(written()[2]).toBe('24px')
})

it('leaves the page unchanged if the phone doesn’t report its insets', async () => {
  const phone = installPhone('samsung')
  phone.add('safeArea')
  phone.fail('safeArea.get')
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  await followInsets()
  expect(written()).toEqual(['', '', '', ''])
  expect(warned.mock.calls.flat().join()).toContain('[INIT] Missing plugin: SafeArea')
})
