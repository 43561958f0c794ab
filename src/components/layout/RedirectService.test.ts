/*
 * Checks on fake timers that a pending redirect keeps its deadline, takes the newest address and
 * can be canceled.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { installPhone } from '../../../local/phone'
import { useRedirectService } from './RedirectService'

beforeEach(() => {
  vi.useFakeTimers()
  installPhone('google')
  location.hash = ''
})

it('opens the last given address, at the time of the first call', () => {
  const { go, isActive } = useRedirectService()
  go('/member/teams', 5000)
  vi.advanceTimersByTime(1000)
  // The delay of 0 has no effect, since the timer from the first call is pending until 5000 ms.
  // `arrive` adds the missing slash.
  go('member/settings')
  vi.advanceTimersByTime(3999)
  expect([isActive(), location.hash]).toEqual([true, ''])
  vi.advanceTimersByTime(1)
  expect([isActive(), location.hash]).toEqual([false, '#/member/settings'])
})

it('opens no screen when the redirect is canceled with an empty address', () => {
  const { go, isActive } = useRedirectService()
  go('/member/teams', 100)
  go('')
  vi.advanceTimersByTime(1000)
  expect([isActive(), location.hash]).toEqual([false, ''])
})
