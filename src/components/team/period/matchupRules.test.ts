/*
 * Checks the matchup rules for one member with two teams in two leagues. Only the access codes of
 * those teams vary, so each case combines them with a list of teams and, for taps, the state of
 * the period.
 */
import { expect, it } from 'vitest'
import { isDisabled, isForeign, isRestricted, type OwnTeams } from './matchupRules'

/** The selected team 1 plays in league 10. The member's other team 2 plays in league 20. */
const mine = (code = 'C', other = 'C'): OwnTeams => ({
  team: { id: '1', code, leagueid: '10' },
  codes: { 1: code, 2: other },
  leagues: { 10: '1', 20: '2' },
})
const team = (id: string, leagueid = '10') => ({ id, leagueid })
const season = { isPlayoffs: false, isFinal: false }

// Only the third row is foreign: both teams play in league 20, where the member has team 2, but
// neither is the member's. The last row has one team, and fewer than two are never foreign.
it.each([
  ['of the own league', [team('5'), team('6')], false],
  ['with the own team', [team('1'), team('6', '20')], false],
  ['of another own league', [team('5', '20'), team('6', '20')], true],
  ['with a team of the member', [team('2', '20'), team('6', '20')], false],
  ['of a league without a team of the member', [team('5', '30'), team('6', '30')], false],
  ['of one team', [team('5', '20')], false],
])('a matchup %s is foreign: %#', (_, teams, expected) => {
  expect(isForeign(teams, mine(), false)).toBe(expected)
  expect(isForeign(teams, mine(), true)).toBe(false)
})

it('hides a matchup when the only team of the member in it has no access', () => {
  const teams = [team('2', '20'), team('6', '20')]
  expect(isRestricted(teams, mine('C', 'D'))).toBe(true)
  expect(isRestricted(teams, mine('C', 'B'))).toBe(false)
  // The selected team 1 ends the check before team 2's code D is read.
  expect(isRestricted([team('2'), team('1')], mine('C', 'D'))).toBe(false)
})

// Code B on team 2 blocks a tap until `isFinal` is true. On the selected team it blocks even the
// own matchup.
it.each<[string, { id: string; leagueid: string }[], OwnTeams, typeof season, boolean]>([
  ["others' in the season", [team('5'), team('6')], mine(), season, true],
  ["others' in the playoffs", [team('5')], mine(), { ...season, isPlayoffs: true }, false],
  ['the own one', [team('1'), team('6')], mine(), season, false],
  ['with a barred team of the member', [team('2'), team('6')], mine('C', 'D'), season, true],
  ['with a barred and the own team', [team('2'), team('1')], mine('C', 'D'), season, false],
  ['with a Basic team, live', [team('2'), team('6')], mine('C', 'B'), season, true],
  ['with a Basic team, final', [team('2'), team('6')], mine('C', 'B'), { ...season, isFinal: true }, false],
  ['any for a Basic team, live', [team('1'), team('6')], mine('B'), season, true],
])('knows whether a tap opens a matchup: %s', (_, teams, member, state, expected) => {
  expect(isDisabled(teams, member, state)).toBe(expected)
})
