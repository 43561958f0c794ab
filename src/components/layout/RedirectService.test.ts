import { beforeEach, expect, it, vi } from 'vitest'
import { installPhone } from '../../../local/phone'
import { useRedirectService } from './RedirectService'

beforeEach(() => {
  vi.useFakeTimers()
  installPhone('google')
  location.hash = ''
})

it('goes to the last address given, at the first one’s time', () => {
  const { go, isActive } = useRedirectService()
  go('/member/teams', 5000)
  vi.advanceTimersByTime(1000)
  go('member/settings')
  vi.advanceTimersByTime(3999)
  expect([isActive(), location.hash]).toEqual([true, ''])
  vi.advanceTimersByTime(1)
  expect([isActive(), location.hash]).toEqual([false, '#/member/settings'])
})

it('goes nowhere when it is told an empty address before', () => {
  const { go, isActive } = useRedirectService()
  go('/member/teams', 100)
  go('')
  vi.advanceTimersByTime(1000)
  expect([isActive(), location.hash]).toEqual([false, ''])
})
