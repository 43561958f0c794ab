import { expect, it } from 'vitest'
import type { LiveFeed } from '@/components/live/liveRecord'
import type { ScoredGolfer } from '@/components/live/scoredGolfer'
import type { LeagueTeam, MatchupTeam, ScoredSlot } from './boxscoreRecord'
import { endPlay } from './lineups'
import { followMatchup, readMatchup } from './matchup'

const golfer = (id: string, facts: Partial<ScoredGolfer> = {}): ScoredGolfer => ({ id, name: id, ...facts })
const slot = (id: string, player?: string, total?: number): ScoredSlot => ({
  id,
  ...(player && { player: golfer(player) }),
  ...(total !== undefined && { total }),
})
const league = (id: string, opponent?: string, total?: number, disqualified = false): LeagueTeam => ({
  ...{ id, name: `Team ${id}`, opponent, total, disqualified },
})

function matchup(
  teams: LeagueTeam[] = [
    league('7', '8', 30),
    league('8', '7', 20),
    league('9', '10', 5),
    league('10', '9', 4),
  ],
) {
  const home: MatchupTeam = { ...league('7'), roster: [slot('B1', 'ann', 30), slot('B2', 'bo')] }
  const away: MatchupTeam = { ...league('8'), roster: [slot('B1', 'cy', 20), slot('B2')] }
  return readMatchup({ boxscore: { week: 6, team: [home, away] }, league: { teams } })
}

const feed = (player: ScoredGolfer[], facts: Partial<LiveFeed> = {}): LiveFeed => ({
  ...{ week: 6, event: [], player, arrived: 0, isOld: false },
  scoreboard: [{ teamid: '9', total: 5 }],
  teams: [
    { teamid: '7', disqualified: false, roster: [{ playerid: 'ann' }, { playerid: 'bo' }] },
    { teamid: '8', disqualified: false, roster: [{ playerid: 'cy' }] },
  ],
  ...facts,
})
const still = [golfer('ann', { total: 30 }), golfer('bo'), golfer('cy', { total: 20 })]

const board = ({ lines }: ReturnType<typeof matchup>) =>
  lines.map(({ teams }) => teams.map(({ id, total }) => `${id}:${total}`).join(' '))

it('lists each matchup once, most points first, and disqualified teams after others with as many', () => {
  const teams = [
    league('1', '2', 100, true),
    league('2', '1', 10),
    league('3', undefined, 90),
    league('4', '5', 100),
    league('5', '4'),
  ]
  const lines = readMatchup({ league: { teams } }).lines
  expect(lines.map(({ teams }) => teams.map(({ id }) => id).join())).toEqual(['4,5', '1,2', '3'])
})

it('adds the matchup to the scores of a league that lacks it', () => {
  expect(board(matchup([league('9', undefined, 1)]))).toEqual(['9:1', '7:30 8:20'])
})

it('writes live points into the records on the screen, and puts the leading team first', () => {
  const shown = matchup()
  const { teams } = shown
  const scoreboard = [
    { teamid: '7', total: 1 },
    { teamid: '8', total: 1 },
    { teamid: '9', total: 3 },
    { teamid: '10', total: 60 },
  ]
  const result = followMatchup(
    shown,
    feed([golfer('ann', { total: 30 }), golfer('bo', { total: 5 }), golfer('cy', { total: 40 })], {
      scoreboard,
    }),
    true,
  )
  expect(result.matches).toBe(true)
  expect(board(shown)).toEqual(['10:60 9:3', '8:40 7:35'])
  expect(shown.teams).toBe(teams)
  expect(teams[0]!.roster![1]!.total).toBe(5)
  const changes = [...result.changes.values()]
  expect(changes.sort()).toEqual(['fell', 'rose', 'rose', 'rose', 'rose', 'rose'])
})

it('drops the points of a team in the league whose tournament was postponed', () => {
  const shown = matchup()
  followMatchup(shown, feed(still, { scoreboard: [{ teamid: '9' }, { teamid: '10', total: 4 }] }), true)
  expect(board(shown)).toEqual(['7:30 8:20', '10:4 9:undefined'])
})

it('keeps the order of two teams that now have equal points', () => {
  const shown = matchup()
  followMatchup(shown, feed([still[0]!, still[1]!, golfer('cy', { total: 30 })]), true)
  expect(board(shown)[0]).toBe('7:30 8:30')
})

it('marks no changes when the points are the same', () => {
  const shown = matchup()
  expect(followMatchup(shown, feed(still), true)).toEqual({ changes: new Map(), matches: true })
  expect(board(shown)).toEqual(['7:30 8:20', '9:5 10:4'])
})

it.each<[string, Partial<ScoredGolfer>, isPlayed: boolean, total: number | undefined, isLive: boolean]>([
  ['plays, without points yet', { headline: 'T80: Running, +5 thru 3' }, true, 0, true],
  ['waits for the tee time', { headline: 'Tee time: 8:40 AM' }, true, undefined, false],
  ['has finished the round', { total: 9, headline: 'T4: End of Round 2, -6' }, true, 9, false],
  ['does not play in this period', { headline: 'Running', status: { bye: true } }, true, undefined, false],
  ['was running when play ended', { total: 9, headline: 'T4: Running, -6' }, false, 9, false],
  ['is covered by Benchsafe', { total: 0, protected: 12, status: { protected: true } }, true, 12, false],
])('shows the state of a golfer who %s', (_, facts, isPlayed, total, isLive) => {
  const shown = matchup()
  followMatchup(shown, feed([still[0]!, golfer('bo', facts), still[2]!]), isPlayed)
  const { total: points, isLive: live } = shown.teams[0]!.roster![1]!
  expect([points, live]).toEqual([total, isLive])
})

it('keeps the 0 of a golfer whose round ends without points, and removes the headline after play', () => {
  const shown = matchup()
  for (const headline of ['T80: Running, +5 thru 17', 'T80: Round 1, +5'])
    followMatchup(shown, feed([still[0]!, golfer('bo', { headline }), still[2]!]), true)
  const slot = shown.teams[0]!.roster![1]!
  expect(slot).toMatchObject({ total: 0, isLive: false, headline: 'T80: Round 1, +5' })
  endPlay(shown.teams)
  expect(slot.headline).toBeUndefined()
})

it('shows a disqualified team without points, also before the first live feed', () => {
  const team: MatchupTeam = { ...league('7', undefined, 30, true), roster: [slot('B1', 'ann', 30)] }
  expect(readMatchup({ boxscore: { team: [team] } }).teams[0]!.total).toBe(0)
})

it('adds the points from Benchsafe only for the team that has it', () => {
  const slots = [slot('B1', 'bo')]
  const shown = readMatchup({
    boxscore: { team: [league('7'), league('8')].map((team) => ({ ...team, roster: slots })) },
  })
  const news = feed([golfer('bo', { total: 0, protected: 12 })])
  news.teams = [
    { teamid: '7', disqualified: false, roster: [{ playerid: 'bo', status: { protected: true } }] },
    { teamid: '8', disqualified: false, roster: [{ playerid: 'bo' }] },
  ]
  followMatchup(shown, news, true)
  expect(shown.teams.map(({ total }) => total)).toEqual([12, 0])
})

it('puts a new golfer into the free place, and asks for a new report if there is none', () => {
  const shown = matchup()
  const roster = [{ playerid: 'cy' }, { playerid: 'di' }]
  const withNews = feed([...still, golfer('di', { total: 7 }), golfer('ed', { total: 1 })])
  withNews.teams[1]!.roster = roster
  expect(followMatchup(shown, withNews, true).matches).toBe(true)
  expect(shown.teams[1]!.roster![1]).toMatchObject({ id: 'B2', player: { id: 'di' }, total: 7 })
  expect(shown.teams[1]!.total).toBe(27)
  roster.push({ playerid: 'ed' })
  expect(followMatchup(shown, withNews, true).matches).toBe(false)
})

it('follows the golfers on the screen if the feed has no lineup, and asks for a new report', () => {
  const shown = matchup()
  const points = [golfer('ann', { total: 31 }), golfer('bo', { total: 5 }), golfer('cy', { total: 20 })]
  expect(followMatchup(shown, feed(points, { teams: [] }), true).matches).toBe(false)
  expect(board(shown)[0]).toBe('7:36 8:20')
})

it.each<[string, Partial<LiveFeed>]>([
  ['a team of the league', { scoreboard: [{ teamid: '99', total: 3 }] }],
  ['one of the teams', { teams: [{ teamid: '7', disqualified: false, roster: [] }] }],
  [
    'a golfer on the screen',
    { teams: [{ teamid: '7', disqualified: false, roster: [{ playerid: 'ann' }] }] },
  ],
  ['a team that plays', { teams: [...feed([]).teams, { teamid: '9', disqualified: false, roster: [] }] }],
])('asks for a new report when feed and screen differ in %s', (_, facts) => {
  expect(followMatchup(matchup(), feed(still, facts), true).matches).toBe(false)
})
