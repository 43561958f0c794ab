import { beforeEach, expect, it, vi } from 'vitest'
import { useGameService } from '@/components/game/GameService'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useLoginService, type Member } from '@/components/login/LoginService'
import { installPhone } from '../../../local/phone'
import { followAction, quickActions } from './quickActions'

beforeEach(() => void installPhone('google'))

/** Each letter is the access code of a team. Undefined: nobody is signed in. */
function play(codes: string | undefined, isRegistration: boolean): void {
  const teams = [...(codes ?? '')].map((code, i) => ({ id: i + 1, name: `Team ${i + 1}`, code }))
  const member = codes === undefined ? undefined : ({ id: 7, teams } as unknown as Member)
  vi.spyOn(useLoginService(), 'getMember').mockReturnValue(member)
  vi.spyOn(useLoginService(), 'getSelectedTeam').mockReturnValue(undefined)
  vi.spyOn(useGameService(), 'isRegistration').mockReturnValue(isRegistration)
}

it.each<[string | undefined, boolean, string]>([
  [undefined, true, 'Sign In, Sign Up'],
  [undefined, false, 'Sign In'],
  ['D', true, 'Team 1, Add Team, Sign Out'],
  ['D', false, 'Team 1, Sign Out'],
  ['C', true, 'Change Lineup, Check Scores, View Standings, Add Team'],
  ['C', false, 'Change Lineup, Check Scores, View Standings, Sign Out'],
  ['CA', true, 'Team 1, Team 2, Add Team, Sign Out'],
  ['CC', false, 'Team 1, Team 2, Sign Out'],
  ['CCC', true, 'Team 1, Team 2, Team 3, Add Team'],
  ['CCC', false, 'Team 1, Team 2, Team 3, Sign Out'],
  ['CCCCC', true, 'Team 1, Team 2, Team 3, Team 4, Team 5'],
  ['', true, 'Create Team, Sign Out'],
  ['', false, 'Sign Out'],
])('with teams "%s" and registration %s the icon offers %s', (codes, isRegistration, titles) => {
  play(codes, isRegistration)
  expect(
    quickActions()
      .map(({ title }) => title)
      .join(', '),
  ).toBe(titles)
})

it.each<[string, string | undefined, string | undefined]>([
  ['register', undefined, '/auth/reg'],
  ['register', 'C', '/member/reg/newteam'],
  ['standings', undefined, '/auth/login'],
  ['standings', 'C', '/member/team/1/standings'],
  ['boxscore', 'D', '/member/team/1/roster'],
  ['2', 'CS', '/member/team/2/boxscore'],
  ['2', 'CB', '/member/team/2/roster'],
  ['3', 'CC', undefined],
  ['boxscore', '', undefined],
  ['unknown', 'C', undefined],
])('"%s" with teams "%s" leads to %s', async (type, codes, address) => {
  play(codes, true)
  vi.spyOn(useGameService(), 'isTrading').mockReturnValue(false)
  vi.spyOn(useGameService(), 'getCurrent').mockReturnValue(12)
  const go = vi.spyOn(useRedirectService(), 'go').mockImplementation(() => {})
  await followAction({ type })
  expect(go.mock.calls.map(([to]) => to)).toEqual(address ? [address] : [])
})
