/*
 * Reports how a team stands in its league, among all teams and against its opponents. Each request
 * settles which period to report, then builds one Season and passes it to the helpers, which read
 * points, places and opponents from it. The league and the weekly standings share row for their
 * entries, and in the playoffs both arrange teams by bowl. The matchup schedule covers every
 * period, but gives points only up to the latest reported one.
 */
import { Refusal, type Answer, type Ask, type Route, type Team, type World } from '../types'
import { LAST, SEASON, hasEnded, periodOf, reportPeriod } from '../world/calendar'
import { beside, flag, ownerOf } from '../world/records'
import { Season, placeIn, type Bowl } from '../world/standings'
import { reported } from './boxscore'

export const routes: Route[] = [
  {
    method: 'GET',
    path: '/golf/razevivez/team/:team/standings',
    needs: 'team',
    refuses: 'AD-',
    answer: league,
  },
  {
    method: 'GET',
    path: '/golf/razevivez/team/:team/week',
    aliases: ['/golf/razevivez/team/:team/week/:period'],
    needs: 'team',
    refuses: 'AD-',
    answer: week,
  },
  {
    method: 'GET',
    path: '/golf/razevivez/team/:team/matchup',
    needs: 'team',
    refuses: 'AD-',
    answer: matchups,
  },
]

const NOT_AVAILABLE = 'Standings not available.'

// ---------------------------------------------------------------- league

function league({ params, team }: Ask, world: World): Answer {
  const asked = params.get('week')
  const period = reported(world, team!, asked)
  // Only a week that was asked for can be refused. Without one, the period may be 0, and the
  // standings are sent without weekly points.
  if (asked && !period) throw new Refusal(NOT_AVAILABLE, beside(world, team!))
  const season = new Season(world)
  return {
    ...beside(world, team!),
    standings: {
      week: period,
      playoffs: periodOf(world, period)?.round ?? 0,
      name: world.leagues.get(team!.league ?? '')?.name ?? '',
      teams: inBowls(season, team!, period).map((one) => row(season, one, period)),
    },
    ...buddies(season, team!, (one) => row(season, one, period)),
  }
}

/**
 * Sorts the teams for a playoff round: first the playoff league in which `team` plays, then the other one, then teams
 * that are out.
 */
function inBowls(season: Season, team: Team, period: number): Team[] {
  // Say the bowls hold teams 1, 2 and 3, 4, and the league has teams 1 to 5. For team 3, the
  // second bowl moves to the front: 3, 4, 1, 2, 5. The bowls are copied before reversing, because
  // reverse would change the array that the season returned.
  const all = season.leagueTeams(team, period)
  const bowls = season.bowlsOf(team, period)
  if (!bowls.length) return all
  const own = bowls.findIndex(({ teams }) => teams.includes(team.id))
  const inside = (own === 1 ? [...bowls].reverse() : bowls).flatMap(({ teams }) => teams)
  return [...inside.map((id) => season.world.teams.get(id)!), ...all.filter(({ id }) => !inside.includes(id))]
}

function row(season: Season, team: Team, period: number) {
  return {
    id: team.id,
    name: team.name,
    ...ownerOf(season.world, team),
    leagueid: team.league ?? undefined,
    code: team.slot || undefined,
    status: '',
    disqualified: flag(team.disqualified.includes(period)),
    // Send no points before the season. Any number, even 0, would make the app hide the names of the divisions.
    ...(period > 0 && { week: season.week(team.id, period) ?? 0 }),
    total: season.total(team.id, period),
    ...season.standing(team, period),
    opponent: season.opponent(team, period),
  }
}

/** Returns the name and teams of the buddy league of the team's owner, if they have one. */
export function buddyTeams(world: World, team: Team) {
  // Teams without an owner have null as their member. Without the check for null, any two of them
  // would seem to belong to the same person.
  const owned = (id: string) =>
    id === team.id || (team.member !== null && world.teams.get(id)?.member === team.member)
  const league = world.buddies.find(({ teams }) => teams.some(owned))
  return league && { name: league.name, teams: league.teams.map((id) => world.teams.get(id)!) }
}

/**
 * Returns undefined if there is no buddy league. Spreading that into a reply adds nothing, so the
 * reply has no `buddies`.
 */
function buddies<T>(season: Season, team: Team, row: (team: Team) => T) {
  const league = buddyTeams(season.world, team)
  return league && { buddies: { name: league.name, teams: league.teams.map(row) } }
}

// ---------------------------------------------------------------- all leagues

function week({ parts, team }: Ask, world: World): Answer {
  const period = reported(world, team!, parts.period)
  if (!period) throw new Refusal(NOT_AVAILABLE, beside(world, team!))
  const season = new Season(world)
  const bowl = season.bowlOf(team!, period)
  const places = placesFor(season, period, bowl)
  const weekly = (one: Team) => {
    const { weekly: rank, overall } = places(one)
    return { ...row(season, one, period), rank, overall }
  }
  // `playoffs` appears twice with different meanings: inside `standings` it is the number of the
  // round, at the top level it lists the playoff leagues.
  return {
    ...beside(world, team!),
    standings: {
      week: period,
      playoffs: periodOf(world, period)!.round,
      ...(bowl && { id: bowl.id, name: bowl.name }),
      teams: shownTeams(season, period, bowl).map(weekly),
    },
    ...buddies(season, team!, weekly),
    individual: weekly(team!),
    ...(bowl && {
      playoffs: { league: season.bowlsOf(team!, period).map(({ id, name }) => ({ id, name })) },
    }),
  }
}

/**
 * Returns the teams for the standings of all leagues: the best hundred of the period, or all teams of the playoff
 * league `bowl`.
 */
export function shownTeams(season: Season, period: number, bowl?: Bowl): Team[] {
  if (bowl) return bowl.teams.map((id) => season.world.teams.get(id)!)
  return season.best(period, period > SEASON ? 'total' : 'week')
}

/**
 * Returns a function that finds a team's places in the period and in the season. In the playoffs, its place in the
 * period is the one in its playoff league.
 */
export function placesFor(season: Season, period: number, bowl?: Bowl) {
  // Both rankings are worked out once here, and the returned function only looks teams up in them.
  // A team without a place gets "-".
  const week = season.places(period, 'week')
  const total = season.places(period, 'total')
  return (team: Team) => ({
    weekly: bowl?.teams.includes(team.id) ? placeIn(bowl.teams, team) : (week.get(team.id) ?? '-'),
    overall: total.get(team.id) ?? '-',
  })
}

// ---------------------------------------------------------------- matchup schedule

function matchups({ team }: Ask, world: World): Answer {
  const season = new Season(world)
  const latest = reportPeriod(world, team!)
  const { wins, losses, ties } = season.record(team!, latest)
  // The total joins two sums. If SEASON were 20 and `latest` 22, it would be the total at period
  // 20 plus the one at period 22. With `latest` 15, the minimum is 15 and the second part is 0, so
  // nothing is counted twice.
  return {
    ...beside(world, team!),
    matchups: Array.from({ length: LAST }, (_, index) => matchup(season, team!, index + 1, latest)),
    latest: {
      wins,
      losses,
      ties,
      total:
        season.total(team!.id, Math.min(latest, SEASON)) +
        (latest > SEASON ? season.total(team!.id, latest) : 0),
    },
  }
}

function matchup(season: Season, team: Team, period: number, latest: number) {
  const { world } = season
  // A period without an opponent finds no team here, and the reply then leaves out `opponent`.
  const opponent = world.teams.get(season.opponent(team, period) ?? '')
  const round = periodOf(world, period)!.round
  // Periods after `latest` get no total at all, so they differ from a reported period without
  // points, which gets 0.
  const points = (one: Team) => (period <= latest ? { total: season.week(one.id, period) ?? 0 } : {})
  // A period that has ended without a result between two teams is called "Final". The value is
  // sent only up to `latest`, so later periods carry no result.
  const result = !hasEnded(world, period) ? 'In Progress' : (season.result(team, period) ?? 'Final')
  return {
    period,
    ...(round > 0 && { playoffs: round }),
    ...(period <= latest && { result }),
    ...points(team),
    ...(opponent && {
      opponent: {
        id: opponent.id,
        name: opponent.name,
        code: opponent.slot || undefined,
        ...ownerOf(world, opponent),
        ...points(opponent),
      },
    }),
  }
}
