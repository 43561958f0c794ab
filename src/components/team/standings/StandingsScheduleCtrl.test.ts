/*
 * Runs the schedule's controller against a simulated server with a fixed clock, and checks its
 * links, its opening week and what is left after a failed load. `open` logs a member in, builds
 * the screen and waits for the first rows. It returns the server's `replies` beside the screen's
 * values, so that a test can change an answer and then refresh.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { TeamCtrl } from '@/components/team/TeamCtrl'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { StandingsScheduleCtrl } from './StandingsScheduleCtrl'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  return () => vi.useRealTimers()
})

async function open(user: string, teamId: string, scene: string, state = '', week = '') {
  const server = await playAs(user, teamId, scene)
  const params = { teamId, week }
  const { screen } = await openScreen(
    `/member/team/${teamId}`,
    StandingsScheduleCtrl,
    params,
    TeamCtrl,
    state,
  )
  await vi.waitUntil(() => screen.lines.value.length)
  return { ...server, ...screen }
}

interface Expected {
  /** The link of the latest week that has begun. */
  last: string
  /**
   * A tapped week wins: 7, although week 20 has begun. Otherwise it is the current week, which for
   * a Basic team is still 11 when week 12 has begun.
   */
  opensOn: number
  season?: string
  isPlayoffs: boolean
}

it.each<[string, Parameters<typeof open>, Expected]>([
  [
    'the standings, from the current week',
    ['rowan', '1501', 'live'],
    { last: 'standings/12', opensOn: 12, season: '/member/team/1501/standings/league', isPlayoffs: false },
  ],
  [
    'the standings, from the last week that a Basic team may see',
    ['basic', '1541', 'live'],
    { last: 'standings/12', opensOn: 11, season: '/member/team/1541/standings/league', isPlayoffs: false },
  ],
  [
    'the scores, from the tapped week of the playoffs',
    ['rowan', '1501', 'playoffs-2', 'member.team.boxscore-schedule', '7'],
    { last: 'boxscore/20', opensOn: 7, season: undefined, isPlayoffs: true },
  ],
])('links each week that has begun to %s', async (_, opened, { last, ...expected }) => {
  const { lines, opensOn, seasonAddress: season, sums } = await open(...opened)
  const { isPlayoffs } = sums.value!
  expect({ opensOn: opensOn(), season, isPlayoffs }).toEqual(expected)
  const links = lines.value.flatMap(({ line }) => line.address || [])
  expect(links.at(-1)).toBe(`/member/team/${opened[1]}/${last}`)
  // There is one link per period from 1 on, so the last week's number is also the number of links:
  // 12 for `standings/12`.
  expect(links).toHaveLength(Number(last.split('/')[1]))
})

it('keeps the schedule while the server is busy, and removes it once the team has no access', async () => {
  const { replies, trouble, lines, doRefresh } = await open('rowan', '1501', 'live')
  const seen = []
  for (const error of ['Busy.', '', 'Access denied.']) {
    // An empty string removes the override, so the server gives its usual answer again, which has
    // to clear the trouble that `Busy.` left.
    if (error) replies['/matchup/'] = { error }
    else delete replies['/matchup/']
    await doRefresh()
    seen.push([trouble.value, lines.value.length])
  }
  expect(seen).toEqual([
    ['failure', 21],
    [undefined, 21],
    ['failure', 0],
  ])
})
