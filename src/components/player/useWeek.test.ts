import { beforeEach, expect, it, vi } from 'vitest'
import { HOUR, isoDay, MINUTE } from '@/app/clock/calendar'
import { usePlayerScheduleService } from './PlayerScheduleService'
import { currentTournament } from './useWeek'

const NOW = new Date(2026, 5, 12, 14, 5).getTime()
const from = (time: number) => {
  const date = new Date(NOW + time)
  return `${isoDay(date)} ${date.toTimeString().slice(0, 5)}`
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  return () => vi.useRealTimers()
})

it.each([
  ['that is still to begin', HOUR, 'Not Started', 'Not Started'],
  ['as it stands now', -HOUR, 'Not Started', 'Round 1'],
  ['that rests', -HOUR, 'Suspended', 'Suspended'],
  ['that began within six hours', -6 * HOUR + MINUTE, 'Round 1', 'Round 1'],
  ['but none that began before', -6 * HOUR - MINUTE, 'Round 1', undefined],
  ['but none that is over', -HOUR, 'Finished', undefined],
])('shows the tournament %s', async (_, start, status, shown) => {
  const event = { id: 7, start: from(start), location: 'Open', status }
  const live = [
    { id: 8, status: 'Round 4' },
    { id: '7', status: 'Round 1' },
  ]
  vi.spyOn(usePlayerScheduleService(), 'findByLiveStats').mockResolvedValue(live)
  expect((await currentTournament([event], 12))?.status).toBe(shown)
})
