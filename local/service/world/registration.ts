import { divisions } from '../data/teams'
import type { League, Member, Team, World } from '../types'
import { currentPeriod } from './calendar'

/** A team with nothing but its id. */
export function blankTeam(id: string): Team {
  return {
    id,
    name: '',
    member: null,
    first: '',
    last: '',
    league: null,
    slot: '',
    code: '',
    protected: false,
    protectedSince: 1,
    enteredWithPass: false,
    certificates: 0,
    cap: null,
    disqualified: [],
    since: 1,
    joined: 1,
  }
}

/** Creates a team before anything is bought for it. It joins the game with `found`. */
export function newTeam(world: World, { id: member, first, last }: Member, name: string): Team {
  // Teams that are paid for but not set up yet already have an id.
  const taken = [...world.teams.keys(), ...world.sales.map(({ teamid = 0 }) => teamid)]
  const id = String(1 + Math.max(...taken.map(Number)))
  return { ...blankTeam(id), name, member, first, last, since: currentPeriod(world) + 1 }
}

export function found(world: World, team: Team): void {
  world.teams.set(team.id, team)
  seat(world, [team])
}

/** Gives teams without a league a free place. If there is none, they wait for one. */
export function seat(world: World, teams: Iterable<Team> = world.teams.values()): void {
  const league = [...world.leagues.values()].find((one) => hasPlace(world, one) && !one.password)
  for (const team of teams) if (league && !team.league) join(world, team, league)
}

/** A league with divisions has a fixed number of places. Others take any number of teams. */
export function hasPlace(world: World, { divisions }: League): boolean {
  return !divisions && !world.switches.leaguesFull
}

/**
 * Joins from the next period on. A team that leaves a league also disappears from its past tables, which list the
 * current teams.
 */
export function join(world: World, team: Team, league: League | null): void {
  const former = world.leagues.get(team.league ?? '')
  if (former) former.teams = former.teams.filter((id) => id !== team.id)
  team.slot = league?.divisions ? freeSlot(world, league) : ''
  team.league = league?.id ?? null
  team.joined = currentPeriod(world) + 1
  league?.teams.push(team.id)
}

function freeSlot(world: World, { teams }: League): string {
  const taken = teams.map((id) => world.teams.get(id)!.slot)
  for (let place = 1; ; place++) {
    const division = divisions.find((code) => !taken.includes(`${code}${place}`))
    if (division) return `${division}${place}`
  }
}
