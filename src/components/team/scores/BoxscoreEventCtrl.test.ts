import { expect, it, vi } from 'vitest'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { step } from '../../../../local/service/world/play'
import { resultOf } from '../../../../local/service/world/scoring'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { BoxscoreEventCtrl } from './BoxscoreEventCtrl'

it('a tournament has the newest points of the own lineup, of the opponent’s and of all other golfers', async () => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  const { world, trouble } = await playAs('exact', '1518')
  const eventId = world.periods[11]!.tournaments[0]!
  const params = { teamId: '1518', week: '12', eventId }
  const { screen } = await openScreen('/member/team/1518', BoxscoreEventCtrl, params, TeamCtrl)
  await vi.waitUntil(() => screen.shown.isKnown)
  const { teams, leaders, isLive } = screen
  expect(teams.value.map(({ id, isOwn }) => [id, isOwn])).toEqual([
    ['1516', false],
    ['1518', true],
  ])

  const lists = () => [...teams.value.map(({ rows }) => rows), leaders.value]
  const shown = () => lists().map((rows) => rows.map(({ golfer, points }) => [golfer.id, points]))
  const scored = () =>
    lists().map((rows) =>
      rows.map(({ golfer: { id } }) => [id, resultOf(world, String(id), 12)!.total ?? undefined]),
    )
  expect(lists().map(({ length }) => length)).toEqual([6, 6, 120])
  for (const by of ['hole', 'round'] as const) {
    step(world, by)
    await vi.advanceTimersByTimeAsync(16_000)
    expect(shown()).toEqual(scored())
    expect(isLive.value).toBe(by === 'hole')
  }

  // While the server doesn't answer, the points stay on the screen.
  trouble.with = () => 'dropped'
  await screen.doRefresh()
  expect(shown()).toEqual(scored())
  vi.useRealTimers()
})
