import { afterEach, expect, test, vi } from 'vitest'
import { useGameService } from '@/components/game/GameService'
import { registrationWait } from './registrationWait'

afterEach(() => vi.useRealTimers())

const at = (hour: string, day = '01') => `2026-08-${day} ${hour}:00`

test.each([
  // The wait at 10:00, in minutes.
  ['closed, opens at 11:30', { START_DATE: at('11:30'), END_DATE: at('12:00', '20') }, 1, 90],
  ['the same on a low battery', { START_DATE: at('11:30'), END_DATE: at('12:00', '20') }, 2, 90],
  ['open for days', { START_DATE: at('08:00'), END_DATE: at('12:00', '04') }, 1, 240],
  ['open for days, low battery', { START_DATE: at('08:00'), END_DATE: at('12:00', '04') }, 2, 480],
  [
    'leagues close first',
    { START_DATE: at('08:00'), END_DATE: at('12:00', '04'), league: { END_DATE: at('12:00') } },
    1,
    120,
  ],
  [
    'leagues have closed',
    { START_DATE: at('08:00'), END_DATE: at('12:00', '04'), league: { END_DATE: at('09:00') } },
    1,
    240,
  ],
  ['nothing known', undefined, 1, 240],
])('%s', (_, registration, batteryFactor, minutes) => {
  vi.useFakeTimers({ now: new Date(2026, 7, 1, 10) })
  useGameService().getDetails().registration = registration
  expect(Math.floor(registrationWait(batteryFactor) / 60_000)).toBe(minutes)
})

test.each(['registration', 'trading'] as const)('after the wait, %s has closed', (name) => {
  vi.useFakeTimers({ now: new Date(2026, 7, 1, 10) })
  const game = useGameService()
  game.getDetails()[name] = { START_DATE: at('08:00'), END_DATE: at('10:20') }
  vi.advanceTimersByTime(registrationWait(1))
  expect([game.isRegistration(), game.isTrading()]).toEqual([false, false])
})
