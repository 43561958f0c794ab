/*
 * Runs a golfer's page against a simulated game server on a fake clock, and checks which periods,
 * points and live marks it shows. `open` signs a member in, opens the screen and waits until the
 * first live feed has been added. A test then changes the world with `step` or `force`, lets fake
 * minutes pass so that the page checks again, and compares `periods` or `shown`. Since time moves
 * only through the fake timers, a change becomes visible after enough minutes have been advanced.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLoginService } from '@/components/login/LoginService'
import { usePlayerService } from '@/components/player/PlayerService'
import { force, step } from '../../../../local/service/world/play'
import { periodResults } from '../../../../local/service/world/scoring'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { useGolferPage } from './useGolferPage'

// Vitest runs the returned function after each test, so the real clock is back even if the test
// failed.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

/**
 * The async variant lets promises settle between timers. With the plain one, a check that waits
 * for a reply would not finish before the next timer fires.
 */
const minutes = (count: number) => vi.advanceTimersByTimeAsync(count * 60_000)

/** Opens a golfer's page. The default is one who plays now, in week 12. */
async function open(user: string, teamId: string, playerId = '33010', scene?: string) {
  const server = await playAs(user, teamId, scene)
  const { screen } = await openScreen('/player', () => useGolferPage(), { playerId })
  // The status turns ready once the record is there, but live points are added by a later request
  // in the same pass. The extra six seconds give that request time to finish.
  await vi.waitUntil(() => screen.status.value === 'ready')
  await minutes(0.1)
  return { ...server, screen, latest: () => screen.periods.value[0]! }
}

it('keeps a golfer’s points while the server is busy, and updates them afterwards', async () => {
  const { screen, latest, world, replies } = await open('rowan', '1501')
  const { total } = latest()
  expect(latest()).toMatchObject({ id: 12, isLive: true })
  // The record and the live feed fail together, so the page can't get new points from either
  // source.
  const failing = ['/player/33010', 'liveplayers.cgi']
  for (const end of failing) replies[end] = { error: 'Busy.' }
  step(world, 'hole')
  await minutes(0.5)
  await screen.doRefresh()
  expect(screen.status.value).toBe('ready')
  // The total survives because a failed check only clears the live mark on the periods already
  // shown.
  expect(latest()).toMatchObject({ id: 12, total, isLive: false })
  for (const end of failing) delete replies[end]
  await minutes(2)
  expect(latest().isLive).toBe(true)
  expect(latest().total).not.toBe(total)
})

it('follows a golfer who plays only in the delayed one of two playoff rounds', async () => {
  // Periods 19 and 20 are scored together. The search for a feed starts with 20, finds no
  // tournament for this golfer there, and goes on to 19.
  const { screen, world } = await open('rowan', '1501', '33052', 'overlap')
  const points = () => screen.periods.value.slice(0, 2).map(({ id, total, isLive }) => [id, total, isLive])
  const total = () => periodResults(world, 19).get('33052')!.total
  const before = total()
  const nextRound = [20, '', false]
  expect(points()).toEqual([nextRound, [19, before, true]])
  step(world, 'round')
  await minutes(1)
  expect(total()).not.toBe(before)
  expect(points()).toEqual([nextRound, [19, total(), false]])
  expect(screen.periods.value[0]!.event).toEqual([{ status: 'bye' }])
})

it('learns that a tournament was canceled in the middle of play', async () => {
  const { screen, world } = await open('rowan', '1501')
  const status = () => screen.shown.schedule[0]!.status
  expect(status()).toBe('Round 2')
  force(world, world.tournaments.get('7012')!, 'Cancelled')
  // The feed loses the tournament while the record still has it in play, which forces a new
  // record. That waits until five minutes have passed since the last load, so six are enough.
  await minutes(6)
  expect(status()).toBe('Cancelled')
})

it('opens the statistics of the tapped week', async () => {
  const { screen } = await open('rowan', '1501')
  const former = screen.periods.value[1]!
  screen.showStatsDetails(former)
  expect(screen.peeked.value).toMatchObject({ period: 'Week 11', entry: { total: former.total } })
})

// Columns: label, user, team, newest visible week, live mark. Teams with 11 have the running week
// 12 filtered out. Starter and Basic see week 12, but without live points.
it.each([
  ['Complete', 'rowan', '1501', 12, true],
  ['Starter', 'basic', '1602', 12, false],
  ['Basic', 'basic', '1541', 12, false],
  ['an alternative entry', 'basic', '1511', 11, false],
  ['no access', 'basic', '1571', 11, false],
])(
  'shows the points of the running week, and live ones, only to teams that may see them: %s',
  async (_, user, team, week, isLive) => {
    const { latest } = await open(user, team)
    expect([latest().id, !!latest().isLive]).toEqual([week, isLive])
  },
)

it('never shows points that are older than the golfer’s record', async () => {
  const { world } = await playAs('rowan', '1501')
  // Puts a feed into the cache before the round is played. The record loaded later is newer, so
  // the page must request another feed instead of bringing back the old total.
  await usePlayerService().findByLiveStats({ id: '33010' }, 12)
  step(world, 'round')
  await minutes(0.1)
  const { screen } = await openScreen('/player', () => useGolferPage(), { playerId: '33010' })
  await vi.waitUntil(() => screen.status.value === 'ready')
  await minutes(0.1)
  const { total } = periodResults(world, 12).get('33010')!
  expect(screen.periods.value[0]).toMatchObject({ total, isLive: true })
})

it('marks no points as live while the phone is offline or the selected team has no access to them', async () => {
  const { latest } = await open('three', '1509')
  const settings = useSettingsService()
  const seen = [latest().isLive]
  settings.setOnline(false)
  // Read without advancing the clock: going offline has to clear the mark at once, not at the next
  // check.
  seen.push(latest().isLive)
  settings.setOnline(true)
  await minutes(0.1)
  seen.push(latest().isLive)
  useLoginService().setTeam('1540')
  await minutes(0.1)
  seen.push(latest().isLive)
  expect(seen).toEqual([true, false, true, false])
})
