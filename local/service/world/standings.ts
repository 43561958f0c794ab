import type { League, Team, World } from '../types'
import { SEASON, currentPeriod, hasEnded } from './calendar'
import { lineupOf } from './lineups'
import { periodResults, type Result, type Results } from './scoring'

interface Tally {
  wins: number
  losses: number
  ties: number
  /** The last results in a row, for example "W2" after two wins. Empty before the first matchup. */
  streak: string
}

export interface Bowl {
  id: string
  name: string
  /** Ids of the teams, sorted by their points in the playoffs. */
  teams: string[]
}

let shared: Week[] | undefined

/** Computes standings only once while `read` runs. For tests that read thousands of replies while nothing changes. */
export function sharingTables<T>(read: () => T): T {
  shared = []
  try {
    return read()
  } finally {
    shared = undefined
  }
}

/**
 * Computes all standings of the season. Each reply creates a new `Season`, so that its numbers agree with the current
 * facts.
 */
export class Season {
  private weeks: Week[] = shared ?? []

  constructor(readonly world: World) {}

  private weekOf(period: number): Week {
    return (this.weeks[period] ??= new Week(periodResults(this.world, period)))
  }

  /** Returns a team's points in one period. Null if none of its golfers has started to play. */
  week(id: string, period: number): number | null {
    const { points, results } = this.weekOf(period)
    return held(points, id, () => pointsOf(this.world, this.world.teams.get(id)!, period, results))
  }

  /**
   * Returns a team's points from the start of the season to this period. In the playoffs, counts from their start.
   */
  total(id: string, period: number): number {
    if (period < 1) return 0
    const before = period === SEASON + 1 ? 0 : period - 1
    return held(this.weekOf(period).totals, id, () => this.total(id, before) + (this.week(id, period) ?? 0))
  }

  // -------------------------------------------------------------- matchups

  opponent(team: Team, period: number): string | undefined {
    const league = this.world.leagues.get(team.league ?? '')
    if (!league || period > SEASON) return undefined
    const { opponents } = this.weekOf(period)
    return held(opponents, league, () => drawMatchups(this.world, league, period)).get(team.id)
  }

  /** Returns the team and its opponent, the home team first. If there is no opponent, returns only the team. */
  matchup(team: Team, period: number): Team[] {
    const opponent = this.world.teams.get(this.opponent(team, period) ?? '')
    return opponent ? [team, opponent].sort((a, b) => Number(a.id) - Number(b.id)) : [team]
  }

  /** Returns how a team's matchup in a period ended. `undefined` if it had no opponent. */
  result(team: Team, period: number): 'Win' | 'Loss' | 'Tie' | undefined {
    const opponent = this.opponent(team, period)
    if (!opponent) return undefined
    const difference = (this.week(team.id, period) ?? 0) - (this.week(opponent, period) ?? 0)
    return difference > 0 ? 'Win' : difference < 0 ? 'Loss' : 'Tie'
  }

  /** Counts a team's wins, losses and ties from the start of the season to this period. */
  record(team: Team, period: number): Tally {
    return held(this.weekOf(period).records, team.id, () => {
      const tally = { Win: 0, Loss: 0, Tie: 0 }
      let latest: keyof typeof tally | undefined
      let run = 0
      for (let number = 1; number <= Math.min(period, SEASON) && hasEnded(this.world, number); number++) {
        const result = this.result(team, number)
        if (!result) continue
        tally[result]++
        run = result === latest ? run + 1 : 1
        latest = result
      }
      const { Win: wins, Loss: losses, Tie: ties } = tally
      return { wins, losses, ties, streak: latest ? `${latest[0]}${run}` : '' }
    })
  }

  // -------------------------------------------------------------- ranks

  /** Returns the ids of a league's teams, the best first. */
  table(league: League, period: number): string[] {
    return held(this.weekOf(period).tables, league, () => this.rank(league, period))
  }

  private rank({ teams }: League, period: number): string[] {
    return teams
      .filter((id) => entered(this.world, id) <= period + 1)
      .map((id) => {
        const { wins, ties } = this.record(this.world.teams.get(id)!, period)
        return { id, score: wins + ties / 2, total: this.total(id, Math.min(period, SEASON)) }
      })
      .sort((a, b) => b.score - a.score || b.total - a.total || Number(a.id) - Number(b.id))
      .map(({ id }) => id)
  }

  /**
   * Returns the teams in the league of this team, the best first. If it has no league, returns only the team itself.
   */
  leagueTeams(team: Team, period: number): Team[] {
    const league = this.world.leagues.get(team.league ?? '')
    return league ? this.table(league, period).map((id) => this.world.teams.get(id)!) : [team]
  }

  /** Returns a team's rank, wins and losses at the end of the period, or now if it isn't over. */
  standing(team: Team, period: number) {
    const league = this.world.leagues.get(team.league ?? '')
    const bowl = this.bowlOf(team, period)
    const rivals = bowl?.teams ?? (league ? this.table(league, period) : [team.id])
    return {
      ...this.record(team, period),
      rank: placeIn(rivals, team),
      ...(league?.divisions && { divrank: placeIn(this.division(team, period), team) }),
      ...(bowl && { playoffid: bowl.id, bracket: bowl.name }),
    }
  }

  /** Returns the numbers that the app shows on My Teams. */
  summary(team: Team, period: number) {
    const { rank, divrank, wins, losses, ties } = this.standing(team, period)
    return {
      week: period,
      points: { week: this.week(team.id, period) ?? 0, total: this.total(team.id, period) },
      rank: { league: rank, division: divrank },
      record: { wins, losses, ties },
    }
  }

  /** Returns the ids of a division's teams, the best first. */
  division(team: Team, period: number): string[] {
    const league = this.world.leagues.get(team.league!)!
    const code = team.slot.slice(0, 2)
    return this.table(league, period).filter((id) => this.world.teams.get(id)!.slot.startsWith(code))
  }

  /**
   * Returns the places of all teams in the game. `by` decides whether the points of the period or of the season
   * count. Teams with equal points share a place.
   */
  places(period: number, by: 'week' | 'total'): Map<string, number> {
    return held(this.weekOf(period).places, by, () => this.rankAll(period, by))
  }

  /** Returns the best hundred teams of all leagues, by points of the period or of the season. */
  best(period: number, by: 'week' | 'total'): Team[] {
    const ids = [...this.places(period, by).keys()].slice(0, 100)
    return ids.map((id) => this.world.teams.get(id)!)
  }

  private rankAll(period: number, by: 'week' | 'total'): Map<string, number> {
    const teams = [...this.world.teams.values()]
      .filter(({ since }) => since <= period + 1)
      .map(({ id }) => ({
        id,
        points: (by === 'week' ? this.week(id, period) : this.total(id, period)) ?? 0,
      }))
      .sort((a, b) => b.points - a.points || Number(a.id) - Number(b.id))
    const places = new Map<string, number>()
    for (const [index, { id, points }] of teams.entries()) {
      const before = teams[index - 1]
      places.set(id, before?.points === points ? places.get(before.id)! : index + 1)
    }
    return places
  }

  // -------------------------------------------------------------- playoffs

  private bowls(league: League, period: number): Bowl[] {
    const final = this.table(league, SEASON)
    const inDivision = (place: number) =>
      final.filter((id) => this.division(this.world.teams.get(id)!, SEASON)[place] === id)
    const entered = league.divisions
      ? [[...inDivision(0), ...inDivision(1)], inDivision(2)]
      : [final.slice(0, 16), final.slice(16, 24)]
    const first = 9071 + 2 * [...this.world.leagues.keys()].indexOf(league.id)
    return entered.map((teams, index) => ({
      id: String(first + index),
      name: `Qorvanta ${index ? 'Silver' : 'Gold'} Bowl`,
      teams: this.remaining(teams, period),
    }))
  }

  /** Returns the teams that are still in the playoffs, the best first. After each round, the lower half is out. */
  private remaining(entered: string[], period: number): string[] {
    const byPoints = (teams: string[], round: number) =>
      teams
        .map((id) => ({ id, total: this.total(id, round) }))
        .sort((a, b) => b.total - a.total || Number(a.id) - Number(b.id))
        .map(({ id }) => id)
    let teams = entered
    for (let round = SEASON + 1; round < period && hasEnded(this.world, round); round++) {
      teams = byPoints(teams, round).slice(0, Math.ceil(teams.length / 2))
    }
    return byPoints(teams, period)
  }

  /**
   * Returns the two playoff leagues into which the team's league is divided, the Gold Bowl first. Before the playoffs
   * there are none.
   */
  bowlsOf(team: Team, period: number): Bowl[] {
    const league = this.world.leagues.get(team.league ?? '')
    return league ? this.bowlsIn(league, period) : []
  }

  private bowlsIn(league: League, period: number): Bowl[] {
    if (period <= SEASON) return []
    return held(this.weekOf(period).bowls, league, () => this.bowls(league, period))
  }

  /** Finds a playoff league by its id. */
  bowl(id: string, period: number): Bowl | undefined {
    const leagues = [...this.world.leagues.values()]
    return leagues.flatMap((league) => this.bowlsIn(league, period)).find((bowl) => bowl.id === id)
  }

  /** Returns the playoff league in which the team still plays. `undefined` if it is out. */
  bowlOf(team: Team, period: number): Bowl | undefined {
    return this.bowlsOf(team, period).find(({ teams }) => teams.includes(team.id))
  }
}

/** All numbers that were computed for one period, so that they are computed only once. */
class Week {
  readonly points = new Map<string, number | null>()
  readonly totals = new Map<string, number>()
  readonly records = new Map<string, Tally>()
  readonly opponents = new Map<League, Map<string, string>>()
  readonly tables = new Map<League, string[]>()
  readonly places = new Map<'week' | 'total', Map<string, number>>()
  readonly bowls = new Map<League, Bowl[]>()

  constructor(readonly results: Results) {}
}

/** Returns a team's place in a sorted list of ids. "-" if it isn't in the list, because it joined later. */
export function placeIn(teams: string[], { id }: Team): number | '-' {
  return teams.indexOf(id) + 1 || '-'
}

function pointsOf(world: World, team: Team, period: number, results: Results): number | null {
  if (period < team.since) return null
  let sum: number | null = null
  for (const golfer of lineupOf(world, team.id, period)) {
    const points = slotPoints(team, results.get(golfer))
    if (points !== null) sum = (sum ?? 0) + points
  }
  return sum !== null && team.disqualified.includes(period) ? 0 : sum
}

/** Returns the first period in which a team plays against others in its league. */
function entered(world: World, id: string): number {
  const { since, joined } = world.teams.get(id)!
  return Math.max(since, joined)
}

/**
 * Decides who plays against whom. Each team gets a new opponent in every period. If the number of teams is odd, the
 * one that joined last has none.
 */
function drawMatchups(world: World, { teams }: League, period: number): Map<string, string> {
  const playing = teams.filter((id) => entered(world, id) <= period)
  const last = playing.length - (playing.length % 2) - 1
  const opponents = new Map<string, string>()
  for (let place = 0; place < last; place++) {
    // With these numbers, the first two teams of a league play against each other in period 12.
    const other = (((period - 11 - place) % last) + last) % last
    const partner = other === place ? last : other
    opponents.set(playing[place]!, playing[partner]!)
    opponents.set(playing[partner]!, playing[place]!)
  }
  return opponents
}

/**
 * Returns the points that a golfer brings the team. With Benchsafe, these may be a substitute's. Null if the golfer
 * hasn't started to play.
 */
export function slotPoints(team: Team, result: Result | undefined): number | null {
  if (!result) return null
  return isCovered(team, result) ? (result.protected ?? result.total) : result.total
}

/** True if Benchsafe counts a substitute for the team, because the golfer withdrew before the tournament started. */
export function isCovered(team: Team, result: Result | undefined): boolean {
  return team.protected && !!result?.withdrawn && result.period >= team.protectedSince
}

/**
 * Returns the higher salary cap that a team has won for the playoffs, as one of the best two in its division. Null
 * for others.
 */
export function wonCap(world: World, team: Team): number | null {
  const league = team.league ? world.leagues.get(team.league) : undefined
  if (!league?.divisions || currentPeriod(world) < SEASON || !hasEnded(world, SEASON)) return null
  const place = new Season(world).division(team, SEASON).indexOf(team.id)
  return [105, 102][place] ?? null
}

function held<K, V>(memo: Map<K, V>, key: K, make: () => V): V {
  let value = memo.get(key)
  if (value === undefined) memo.set(key, (value = make()))
  return value
}
