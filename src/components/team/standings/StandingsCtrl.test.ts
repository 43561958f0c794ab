import { expect, it, vi } from 'vitest'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { step } from '../../../../local/service/world/play'
import { Season } from '../../../../local/service/world/standings'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { StandingsCtrl } from './StandingsCtrl'

it('has the newest points of all teams in the league, and opens only the own matchup', async () => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  const { world, record } = await playAs('exact', '1518')
  const { screen } = await openScreen('/member/team/1518', StandingsCtrl, { teamId: '1518' }, TeamCtrl)
  await vi.waitUntil(() => screen.shown.isKnown)
  const { sections, lines, wayTo } = screen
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
  vi.useRealTimers()
})
