/*
 * Sorts small sets of rows with `weeklyOrder` and compares the sequence that results. A case names
 * only the fields that matter to it, and the defaults make the rows equal in the rest.
 */
import { expect, it } from 'vitest'
import type { StandingsRow } from './standingsRecord'
import { weeklyOrder } from './weeklyOrder'

it.each<[string, Parameters<typeof weeklyOrder>, Partial<StandingsRow>[], string]>([
  ['by place, those without one last', [0], [{ rank: 10 }, {}, { rank: 2 }], '201'],
  [
    'of equals by points, the disqualified last',
    [0],
    [{ week: 5, disqualified: true }, { week: 5 }, { week: 7 }],
    '210',
  ],
  [
    'in the playoffs by what was reached in them',
    [1],
    [{ rank: 1, overall: 9 }, { rank: 2, overall: 8 }, { rank: 3 }],
    '102',
  ],
  [
    'the playoff league that is shown first',
    [1, '7'],
    [{ rank: 1 }, { playoffid: 7, rank: 3 }, { playoffid: 7, rank: 2 }],
    '210',
  ],
  ['finally by name and id', [0], [{ name: 'b' }, { name: 'a', id: 9 }, { name: 'a', id: 3 }], '210'],
])('orders teams %s', (_, order, rows, expected) => {
  // `code` comes last and holds the row's original index. "201" thus means that the third row,
  // with rank 2, comes first, then rank 10, then the row without a rank.
  const teams = rows.map((row, index) => ({
    id: 1,
    name: 'A',
    disqualified: false,
    ...row,
    code: `${index}`,
  }))
  expect(
    teams
      .sort(weeklyOrder(...order))
      .map(({ code }) => code)
      .join(''),
  ).toBe(expected)
})
