/*
 * Checks the texts of single schedule rows, and then the sums of a whole season.
 */
import { expect, it } from 'vitest'
import { scheduleLine, seasonSums } from './scheduleLines'
import type { Matchup } from './standingsRecord'

const rival = (total?: number) => ({ id: 2, name: 'Foxes', total })

// A missing total counts as 0 once the opponent has points, hence "0 - 10". A playoff round has no
// opponent to beat, so one that is over with points counts as won.
it.each<[string, Partial<Matchup>, (string | undefined)[]]>([
  ['a win', { result: 'Win', total: 1204.4, opponent: rival(986) }, ['Win', '1,204 - 986', 'won']],
  ['a loss without points', { result: 'Loss', opponent: rival(10) }, ['Loss', '0 - 10', 'lost']],
  ['a week without an opponent', { result: 'Final', total: 5 }, ['Final', '5', undefined]],
  ['a week in play', { result: 'In Progress', total: 5 }, ['In Progress', undefined, undefined]],
  ['points without a result', { total: 5 }, ['', undefined, undefined]],
  ['a week to come', { opponent: rival() }, ['Not Started', undefined, undefined]],
  ['a playoff round', { playoffs: 2, result: 'Final', total: 5 }, ['Final', '5', 'won']],
  [
    'a playoff round that is played',
    { playoffs: 2, result: 'In Progress', total: 5 },
    ['In Progress', undefined, undefined],
  ],
])('describes %s', (_, matchup, expected) => {
  // The period is only a filler, as the title isn't compared.
  const { result, score, outcome } = scheduleLine({ period: 3, ...matchup })
  expect([result, score, outcome]).toEqual(expected)
})

// The regular season is the latest total minus the playoff points: 2208.5 - 110.5 - 98 = 2000. The
// 900 points of week 18 aren't added up. For a Basic team the 98 points in play are still
// subtracted there, but left out of the playoffs, which leaves 110.5.
it.each([
  ['each team', false, { regular: 2000, playoffs: 208.5 }],
  ['a Basic team, without the round in play', true, { regular: 2000, playoffs: 110.5 }],
])('adds up the regular season and the playoffs separately for %s', (_, isBasic, sums) => {
  const matchups = [
    { period: 18, total: 900, result: 'Win' },
    { period: 19, playoffs: 1, total: 110.5, result: 'Final' },
    { period: 20, playoffs: 2, total: 98, result: 'In Progress' },
    { period: 21, playoffs: 3 },
  ]
  const latest = { wins: 0, losses: 0, total: 2208.5 }
  expect(seasonSums({ matchups, latest, arrived: 0 }, isBasic)).toEqual({ record: undefined, ...sums })
})
