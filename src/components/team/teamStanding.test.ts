/*
 * Joins the parts that `teamStanding` returns to one text and compares it, for teams with and
 * without a record, points, ties and playoffs.
 */
import { expect, it } from 'vitest'
import type { Team } from '@/components/login/memberRecord'
import { teamStanding } from './teamStanding'

const record = { wins: 5, losses: 3, ties: 0 }

it.each<[Partial<Team>, number | boolean, string]>([
  [{ record, points: { total: 1204.4 } }, false, '5-3 1,204 pts'],
  [{ record: { ...record, ties: 1 } }, false, '5-3-1'],
  [{ points: { total: 1 } }, false, '1 point'],
  [{ points: { total: 7_486_205 } }, false, '7,486,205 points'],
  [{ record, points: { total: 88 } }, 2, '88 playoffs'],
  [{ record }, true, ''],
  [{ record, code: 'D' }, false, ''],
  [{ record, code: '' }, false, ''],
])('%o, playoffs %s: "%s"', (team, inPlayoffs, shown) => {
  // The code "C" stands before the spread, so the last two cases can replace it and get no texts
  // at all.
  const standing = teamStanding({ id: 1, code: 'C', ...team }, inPlayoffs)
  expect([standing.record, standing.points, standing.unit].filter(Boolean).join(' ')).toBe(shown)
})
