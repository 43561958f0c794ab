/*
 * Runs stored rows through `readTable` and `sectionsOf`, and compares the resulting sections and
 * one row's texts as short strings. Each case stands for another phase of the season or kind of
 * league.
 */
import { expect, it } from 'vitest'
import { readTable, sectionsOf } from './leagueTable'
import type { StandingsRow } from './standingsRecord'

const row = (id: number, more: Partial<StandingsRow>): StandingsRow => ({
  id,
  name: `Team ${id}`,
  first: 'Ann',
  last: 'Lee',
  disqualified: false,
  ...more,
})

/** Lists the title and teams of each section, and the texts in the first team's row. */
function table(week: number, playoffs: number, teams: StandingsRow[]) {
  const report = { standings: { teams }, arrived: 0 }
  // `sectionsOf` also returns known divisions that have no teams here, so empty sections are
  // dropped before the comparison.
  const sections = sectionsOf({ week, playoffs, ...readTable(report, week) }).filter(
    ({ teams }) => teams.length,
  )
  // The period is the playoff round if there is one, otherwise the week: week 19 with round 1
  // gives "Round 1".
  const { place, note, figure, unit } = sections[0]!.text(sections[0]!.teams[0]!, playoffs || week)
  const shown = sections.map(({ title = '', teams }) => `${title}:${teams.map(({ id }) => id).join('')}`)
  // `join` turns a missing text into an empty one, so a row with only a note reads "|Ann Lee||".
  return [shown.join(' '), [place, note, figure, unit].join('|')]
}

const played = { wins: 6, losses: 3, ties: 0, total: 2000, week: 30 }

// Some teams are meant to be absent from the sections. The code "7" has no letters and so names no
// division, and "Bronze Bowl" is a third playoff league, while only the first two get a section.
// In the last case, team 1 has no points of the week, so its total of 250 is used for both.
it.each<[string, number, number, StandingsRow[], string, string]>([
  ['members before the season', 0, 0, [row(2, { name: 'b' }), row(1, { name: 'A' })], ':12', '|Ann Lee||'],
  [
    'a league by rank',
    12,
    0,
    [row(1, { rank: 10 }), row(2, { rank: 2 }), row(3, { rank: 1, ...played })],
    ':321',
    '1|Week 12: 30|2,000|(6-3)',
  ],
  [
    'its divisions, an unknown one last',
    12,
    0,
    [
      row(1, { code: 'ZZ1' }),
      row(2, { code: 'BI2', divrank: 2 }),
      row(3, { code: 'BI1', divrank: 1, rank: 22, ...played }),
      row(4, { code: '7' }),
    ],
    'Birch:32 ZZ:1',
    '1|Total: 2,000 (22nd)|6-3|win/loss',
  ],
  [
    'two playoff leagues and who is out',
    19,
    1,
    [
      row(1, { playoffid: 9, bracket: 'Qorvanta Gold Bowl', rank: 2 }),
      row(2, { playoffid: 8, bracket: 'Silver Bowl' }),
      row(3, { playoffid: '9', rank: 1, ...played }),
      row(4, { playoffid: 7, bracket: 'Bronze Bowl' }),
      row(5, {}),
    ],
    ':31 Silver Teams:2 Non-Playoff Teams:5',
    '1|Round 1: 30|2,000|playoffs',
  ],
  [
    "a first week, whose points are the season's",
    1,
    0,
    [row(1, { rank: 1, total: 250 }), row(2, { rank: 2 })],
    ':12',
    '1|Week 1: 250|250|total',
  ],
])('shows %s', (_, week, playoffs, teams, sections, text) => {
  expect(table(week, playoffs, teams)).toEqual([sections, text])
})
