import { expect, it } from 'vitest'
import type { LiveTournament } from '@/components/live/liveRecord'
import type { ScoredGolfer } from '@/components/live/scoredGolfer'
import { followTournament, tournamentWait, type Tournament } from './tournamentFeed'
import { leaderRows, readTeam, teamRows } from './tournamentGolfers'

const MINUTE = 60_000
const golfer = (id: string, total?: number, facts = {}): ScoredGolfer => ({ id, name: id, total, ...facts })
const slot = (id: string, player?: string) => ({ id, ...(player && { player: golfer(player) }) })

/** A tournament with five golfers and two lineups. "di" is in a lineup but plays in another tournament. */
const tournament = (): Tournament => ({
  event: { id: 1, status: 'Round 2' },
  teams: [
    readTeam({ id: '7', name: 'Foxes', disqualified: false, roster: [slot('B1', 'ann'), slot('B2', 'di')] }),
    readTeam({ id: '8', name: 'Bunch', disqualified: false, roster: [slot('B1', 'cy')] }),
  ],
  golfers: [golfer('ann', 30), golfer('bo', 0), golfer('cy', 20), golfer('ed'), golfer('fay', 30)],
})

const feed = (player: ScoredGolfer[], lineups: Record<string, string[]> = {}): LiveTournament => ({
  ...{ week: 6, event: { id: 1, status: 'Round 3' }, player, scoreboard: [], arrived: 0, isOld: false },
  teams: Object.entries(lineups).map(([teamid, ids]) => ({
    teamid,
    disqualified: false,
    roster: ids.map((playerid) => ({ playerid })),
  })),
})

/** Lists the golfers with their points: one text for each lineup, and one for all others, best first. */
function lists({ teams, golfers }: Tournament): string[] {
  const lineups = teams.map((team) => teamRows(team, golfers))
  const taken = lineups.flat().map(({ golfer }) => golfer)
  const rest = leaderRows(golfers).filter(({ golfer }) => !taken.includes(golfer))
  return [...lineups, rest].map((rows) =>
    rows.map(({ golfer, points }) => `${golfer.id} ${points ?? '-'}`).join(),
  )
}

it('writes points into the record that all lists share', () => {
  const shown = tournament()
  const [ann, bo] = shown.golfers
  expect(lists(shown)).toEqual(['ann 30', 'cy 20', 'fay 30,bo 0,ed -'])
  const changes = followTournament(shown, feed([golfer('ann', 35), golfer('bo', 50), golfer('ed', 0)]))
  expect(lists(shown)).toEqual(['ann 35', 'cy 20', 'bo 50,fay 30,ed 0'])
  expect(shown.golfers.slice(0, 2)).toEqual([ann, bo])
  expect([...changes.keys()]).toEqual([ann])
  expect(shown.event!.status).toBe('Round 3')
})

it.each<[string, Record<string, string[]>, string[]]>([
  ['has no lineups', {}, ['ann 30', 'cy 20', 'fay 30,bo 0,ed -']],
  ['has an empty lineup', { 7: [], 8: ['cy'] }, ['ann 30', 'cy 20', 'fay 30,bo 0,ed -']],
  ['has another golfer in a lineup', { 7: ['bo', 'di'] }, ['bo 0', 'cy 20', 'ann 30,fay 30,ed -']],
  [
    'has a golfer who is new in the tournament',
    { 7: ['ann', 'gus'] },
    ['ann 30,gus 9', 'cy 20', 'fay 30,bo 0,ed -'],
  ],
])('shows the right lineups when the feed %s', (_, lineups, expected) => {
  const shown = tournament()
  const told = feed([golfer('ann', 30), golfer('bo', 0), golfer('gus', 9)], lineups)
  followTournament(shown, told)
  expect(lists(shown)).toEqual(expected)
})

it('gives a team the points from Benchsafe as soon as a feed says that it covers the golfer', () => {
  const shown = tournament()
  const told = feed([golfer('cy', 0, { protected: 15 })], { 8: ['cy'] })
  told.teams[0]!.roster[0]!.status = { protected: true }
  followTournament(shown, told)
  expect(lists(shown)[1]).toBe('cy 15')
})

it('lists golfers by points, then by salary, and leaves out those who don’t play', () => {
  const golfers = [
    golfer('1', undefined, { salary: 30 }),
    golfer('2', 0, { salary: 12 }),
    golfer('3', 0, { salary: 20 }),
    golfer('4', 7),
    golfer('5', 99, { status: { bye: true } }),
  ]
  expect(leaderRows(golfers).map(({ golfer }) => golfer.id)).toEqual(['4', '3', '2', '1'])
})

it('finds each team in a feed that lists them in another order', () => {
  const shown = tournament()
  const told = feed([golfer('ann', 30), golfer('cy', 20)], { 7: ['ann'], 8: ['cy'] })
  told.teams.reverse()
  followTournament(shown, told)
  expect(lists(shown).slice(0, 2)).toEqual(['ann 30', 'cy 20'])
})

it.each<
  [string, Omit<Parameters<typeof tournamentWait>[0], 'batteryFactor'>, minutes?: number, lowBattery?: number]
>([
  ['is played', { status: 'Round 2', start: -99, isLive: true }, 0.25, 0.5],
  ['rests for the night', { status: 'End of Round 2', start: -99, isLive: false }, 5, 10],
  ['is played by the schedule alone', { status: 'Round 2', start: -99, isLive: false }, 5, 10],
  ['is interrupted', { status: 'Suspended', start: -99, isLive: false }, 5, 10],
  ['begins in half an hour', { status: 'Not Started', start: 30 * MINUTE, isLive: false }, 30, 30],
  ['begins tomorrow', { status: 'Not Started', start: 900 * MINUTE, isLive: false }, 60, 60],
  ['should have begun', { status: 'Not Started', start: -MINUTE, isLive: false }, 1, 2],
  ['is over', { status: 'Finished', start: -99, isLive: false }, undefined, undefined],
])('waits before the next check of a tournament that %s', (_, outlook, minutes, lowBattery) => {
  const wait = (batteryFactor: number) => tournamentWait({ ...outlook, batteryFactor })
  expect([wait(1), wait(2)]).toEqual([minutes, lowBattery].map((wait) => wait && wait * MINUTE))
})
