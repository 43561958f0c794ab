import { divisions } from '../data/teams'
import type { League, Member, Team, World } from '../types'
import { currentPeriod } from './calendar'

/** Returns a new team that has only an id, and neither owner nor package. */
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

/** Creates a team without a package, which isn't in the game yet. `addToGame` adds it. */
export function newTeam(world: World, { id: member, first, last }: Member, name: string): Team {
  // Don't use the id of a team that is paid for but isn't in the game yet, because its name was refused.
  const taken = [...world.teams.keys(), ...world.sales.map(({ teamid = 0 }) => teamid)]
  const id = String(1 + Math.max(...taken.map(Number)))
  return { ...blankTeam(id), name, member, first, last, since: currentPeriod(world) + 1 }
}

export function addToGame(world: World, team: Team): void {
  world.teams.set(team.id, team)
  addToFreeLeague(world, [team])
}

/** Adds teams without a league to a league that has room. If there is none, the teams wait. */
export function addToFreeLeague(world: World, teams: Iterable<Team> = world.teams.values()): void {
  const league = [...world.leagues.values()].find((one) => hasPlace(world, one) && !one.password)
  for (const team of teams) if (league && !team.league) moveToLeague(world, team, league)
}

/** True if another team can join the league. With divisions, the size of a league is fixed. */
export function hasPlace(world: World, { divisions }: League): boolean {
  return !divisions && !world.switches.leaguesFull
}

/**
 * Moves a team to another league, where it plays from the next period on. The old league's standings no longer list
 * it, not even for past periods.
 */
export function moveToLeague(world: World, team: Team, league: League | null): void {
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
