import { beforeEach, expect, it, vi } from 'vitest'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { step } from '../../../../local/service/world/play'
import { Season } from '../../../../local/service/world/standings'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { StandingsCtrl } from './StandingsCtrl'
import { WeeklyStandingsCtrl } from './WeeklyStandingsCtrl'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

/** Opens a screen in a team's frame, and waits until it has loaded its report. */
async function open<Screen extends { shown: { isKnown: boolean } }>(
  setup: () => Screen,
  teamId: string,
  week = '',
  state = '',
) {
  const { screen } = await openScreen(`/member/team/${teamId}`, setup, { teamId, week }, TeamCtrl, state)
  await vi.waitUntil(() => screen.shown.isKnown)
  return screen
}

it('has the newest points of all teams in the league, and opens only the own matchup', async () => {
  const { world, record } = await playAs('exact', '1518')
  const { sections, lines, wayTo } = await open(StandingsCtrl, '1518')
  const rows = () => sections.value.flatMap(({ teams }) => teams)
  step(world, 'round')
  await vi.advanceTimersByTimeAsync(121_000)
  const season = new Season(world)
  expect(rows().map(({ id, week, total }) => [id, week, total])).toEqual(
    rows().map(({ id }) => [id, season.week(String(id), 12), season.total(String(id), 12)]),
  )
  expect(record().points).toEqual({ week: season.week('1518', 12), total: season.total('1518', 12) })
  const leaders = lines.value.map(({ line }) => line.teams[0]!.week!)
  expect(leaders).toEqual([...leaders].sort((a, b) => b - a))

  expect(rows().flatMap((row) => wayTo(row).address ?? [])).toEqual(['/member/team/1518/boxscore/12/1518'])
  const own = lines.value.filter(({ isDisabled }) => !isDisabled)
  expect(own.map(({ team, isOwn }) => [team, isOwn])).toEqual([['1518', true]])
})

it.each([
  ['the league', '/standings/', StandingsCtrl],
  ['the best 100 teams', '/week/12/', WeeklyStandingsCtrl],
])('keeps the live points of %s after a refresh, though the report is older', async (_, end, setup) => {
  const { world, sent, replies } = await playAs('rowan', '1501')
  const { page, shown } = await open<ReturnType<typeof StandingsCtrl | typeof WeeklyStandingsCtrl>>(
    setup,
    '1501',
    '12',
  )
  const points = () => shown.teams.find(({ id }) => id === '1501')!.week
  const { path, fields } = sent.find(({ path }) => path.endsWith(end))!
  const address = `https://game.example${path}?${new URLSearchParams(fields)}`
  replies[end] = await (await fetch(address, { method: 'GET' })).json()
  step(world, 'round')
  await vi.advanceTimersByTimeAsync(121_000)
  const newest = new Season(world).week('1501', 12)
  expect(points()).toBe(newest)
  sent.length = 0
  await page.doRefresh()
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent.some(({ path }) => path.endsWith(end))).toBe(true)
  expect(points()).toBe(newest)
})

it.each([
  ['a Basic team', ['basic', '1541', 'live'], 'Week 11', 11, '11'],
  ['the playoffs', ['rowan', '1501', 'playoffs-1'], 'Gold Round 1', 19, 'R1'],
  [
    'the regular season, once it is over',
    ['rowan', '1501', 'playoffs-1', 'member.team.standings-league'],
    'Regular Season',
    18,
    '18',
  ],
])('shows %s the right week', async (_, [user, team, scene, state], subtitle, week, badge) => {
  const { world } = await playAs(user!, team!, scene)
  const screen = await open(StandingsCtrl, team!, '', state)
  const own = screen.shown.teams.find(({ id }) => id === team)!
  const season = new Season(world)
  expect([screen.subtitle.value, own.week, own.total]).toEqual([
    subtitle,
    season.week(team!, week),
    season.total(team!, week),
  ])
  expect(screen.wayTo(own).address).toBe(`/member/team/${team}/boxscore/${week}/${team}`)
  expect(screen.page.schedule.value?.badge).toBe(badge)
})
