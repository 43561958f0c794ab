/*
 * Checks `withPoints` row by row: `team` turns each known state into a team record, and the result
 * must equal the expected record. An expected `undefined` means that nothing is to be written.
 */
import { expect, it } from 'vitest'
import type { Team } from '@/components/login/memberRecord'
import { withPoints } from './updateTeamPoints'

type Known = [week?: number | string, points?: number, total?: number]

it.each<[string, Known, week: number, points: number, Known | undefined]>([
  ['more points', [5, 100, 500], 5, 120, [5, 120, 520]],
  ['fewer points', ['5', 100, 500], 5, 90, [5, 90, 490]],
  ['the same points', [5, 100, 500], 5, 100, undefined],
  ['a new week', [4, 80, 500], 5, 10, [5, 10, 510]],
  ['as many points as last week', [4, 80, 500], 5, 80, [5, 80, 580]],
  ['an earlier week', [5, 100, 500], 4, 80, undefined],
  ['the first week', [], 1, 30, [1, 30, 30]],
  ['a season that is not known', [], 12, 30, [12, 30]],
  ['an old week of a season that is not known', [], 3, 30, undefined],
  ['the first playoff round', [18, 80, 9000], 19, 40, [19, 40, 40]],
  ['more in the first playoff round', [19, 40, 40], 19, 50, [19, 50, 50]],
  ['the second playoff round', [19, 50, 50], 20, 25, [20, 25, 75]],
])("adds a period's points to the season: %s", (_, known, week, points, expected) => {
  const team = ([week, points, total]: Known) =>
    ({ id: 1, ...(week && { week, points: { week: points, ...(total && { total }) } }) }) as Team
  // Week 3 is played as if the season stood at week 12. With no known week, `withPoints` compares
  // with the current one, and 3 < 12 gives `undefined`.
  const game = { season: 18, current: week === 3 ? 12 : week }
  expect(withPoints(team(known), week, points, game)).toEqual(expected && team(expected))
})
