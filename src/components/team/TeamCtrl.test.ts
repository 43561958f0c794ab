/*
 * Tests the frame around a team with the standings screen inside it: which tabs, period, scores
 * and notices a package brings, and what happens when the team isn't ready or the member signs
 * out. `open` signs in with one team selected and then opens the address of another, so the frame
 * has to switch. Time is fake throughout and moves only when a test advances it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import type { FlashMessage } from '@/components/flash/FlashService'
import { useLoginService } from '@/components/login/LoginService'
import { step } from '../../../local/service/world/play'
import { Season } from '../../../local/service/world/standings'
import { openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { StandingsCtrl } from './standings/StandingsCtrl'
import { TeamCtrl } from './TeamCtrl'
import { useTeam } from './useTeam'

const notices: string[] = []

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-06-12T14:05:00') })
  // Empties the array in place, since the listener and the tests share this one object.
  notices.length = 0
  listen('flash:message', (messages) =>
    notices.push(...(messages as FlashMessage[]).map(({ text }) => String(text).replace(/<[^>]*>/g, ''))),
  )
  // Vitest runs the returned function after each test, which brings the real clock back.
  return () => vi.useRealTimers()
})

/** Opens the standings in the frame of a team, while another of the member's teams is selected. */
async function open(user: string, teamId: string, former: string) {
  const server = await playAs(user, former)
  // Joins the standings with the frame that TeamCtrl provides, so a test can read both from one
  // `screen`.
  const setup = () => ({ ...StandingsCtrl(), ...useTeam() })
  const opened = await openScreen(`/member/team/${teamId}`, setup, { teamId }, TeamCtrl)
  await vi.advanceTimersByTimeAsync(3000)
  return { ...server, ...opened }
}

const LIVE = 'Get access to live stats. Upgrade today!'

// An undefined subtitle also stands for a team without tabs. The notices must match in number and
// order.
it.each([
  ['Complete', 'premium', '1513', 'Week 12', true, []],
  ['Starter', 'basic', '1602', 'Week 12', false, [LIVE]],
  ['Basic', 'basic', '1541', 'Week 11', false, [LIVE]],
  [
    'an alternative entry',
    'basic',
    '1511',
    undefined,
    false,
    [LIVE, 'Access denied. Call 1-800-555-0142 to upgrade.'],
  ],
  ['no access', 'basic', '1571', undefined, false, [LIVE, 'Access denied. Call 1-800-555-0142 to upgrade.']],
])('shows a team what its package includes: %s', async (_, user, team, subtitle, isLive, told) => {
  // Picks another team of the same user, so it always differs from the one under test: 1602 gives
  // 1541, the other teams of "basic" give 1602, and "premium" gives 1543.
  const former = user === 'basic' && team !== '1602' ? '1602' : user === 'basic' ? '1541' : '1543'
  const { screen, world } = await open(user, team, former)
  expect(useLoginService().getSelectedTeam()?.id).toBe(team)
  expect(screen.tabs.value.map(({ title }) => title)).toEqual(
    subtitle ? ['Lineup', 'Scores', 'Standings', 'Messages'] : [],
  )
  expect([screen.subtitle.value, notices]).toEqual([subtitle, told])
  const points = () => screen.shown.teams.find(({ id }) => id === team)?.week
  const before = points()
  step(world, 'round')
  // Two minutes and a second for new scores to arrive. Without live access the points must still
  // equal those from before the round.
  await vi.advanceTimersByTimeAsync(121_000)
  expect(points()).toBe(isLive ? new Season(world).week(team, 12) : before)

  // The frame may stay in the background while the member uses another team.
  useLoginService().setTeam(former)
  // The frame keeps the team of its address; only `isSelected` follows the change.
  expect([screen.team.value!.id, screen.isSelected()]).toEqual([team, false])
})

it('leaves a team that isn’t set up yet', async () => {
  const { router } = await open('alone', '1561', '1627')
  expect(router.currentRoute.value.path).toBe('/member/teams')
  expect(notices.at(-1)).toBe('Team not available yet.')
})

it('speaks of no missing team when the member signs out', async () => {
  await open('rowan', '1501', '1501')
  useLoginService().logout()
  await vi.advanceTimersByTimeAsync(100)
  // After the sign-out the team is missing from the member's list, which must not be reported as a
  // deleted team.
  expect(notices).toEqual([])
})
