/*
 * Fills the world with leagues, teams and members, using fixed data plus one seeded random choice
 * per league team. League teams come first, because a member's team is then built over the team
 * that has the same id. The calendar must already be set, since new teams and season passes depend
 * on the current time, and `seedLineups` later reads the teams stored here.
 */
import { members, type SeededMember, type SeededTeam } from '../data/members'
import { divisions, leagues, owners } from '../data/teams'
import type { Member, Team, World } from '../types'
import { BLANK } from './accounts'
import { DAY, currentPeriod, now } from './calendar'
import { pick, random } from './random'
import { blankTeam } from './registration'

const FIRST_TEAM = 1501

/** Creates four full leagues, and the members of `data/members.ts` with their teams in them. */
export function seedPeople(world: World): void {
  // Runs on across the leagues, so no two of their teams share an id.
  let number = FIRST_TEAM
  for (const { id, name, divisions: divided, teams } of leagues) {
    const entered = teams.map((team, index) =>
      rival(world, String(number++), team, id, divided ? slotOf(index) : ''),
    )
    world.leagues.set(id, { id, name, divisions: divided, teams: entered.map((team) => team.id) })
    for (const team of entered) world.teams.set(team.id, team)
  }
  for (const [index, seeded] of members.entries()) {
    const one = member(seeded, index, now(world))
    world.members.set(one.id, one)
    for (const team of seeded.teams ?? []) {
      const own = owned(world, team, one)
      // Add these teams last, so that a member's teams are listed in the order of `data/members.ts`.
      world.teams.delete(team.id)
      world.teams.set(team.id, own)
    }
  }
}

/** Returns a team's division and its number there, such as "AV3". Each division has four teams. */
function slotOf(index: number): string {
  // Index 5 gives the second division and (5 + 2) % 4 + 1 = 4.
  return `${divisions[Math.floor(index / 4)]}${((index + 2) % 4) + 1}`
}

/**
 * The name and code depend on the id and seed alone, so the order of creation doesn't matter.
 */
function rival(world: World, id: string, name: string, league: string, slot: string): Team {
  const place = Number(id) - FIRST_TEAM
  return {
    ...blankTeam(id),
    name,
    first: owners.first[place % owners.first.length]!,
    last: owners.last[place % owners.last.length]!,
    league,
    slot,
    code: pick(['C', 'C', 'C', 'S', 'B'], random(world.seed, id, 'code')),
  }
}

function owned(world: World, seeded: SeededTeam, { id, first, last }: Member): Team {
  // These three fields steer the seeding and must not end up in the team.
  const { isNew, lineup: _, lucky: __, ...facts } = seeded
  // Later spreads win: a team already in a league keeps its league and slot unless `facts`
  // replaces them.
  return {
    ...(world.teams.get(seeded.id) ?? blankTeam(seeded.id)),
    ...facts,
    member: id,
    first,
    last,
    ...(isNew && { since: currentPeriod(world) + 1, joined: currentPeriod(world) + 1 }),
  }
}

function member(seeded: SeededMember, index: number, at: number): Member {
  const { user, name, pass, teams: _, ...rest } = seeded
  // Needs a name of exactly two words; a third would be dropped.
  const [first, last] = name.split(' ') as [string, string]
  return {
    ...BLANK,
    id: 5001 + index,
    number: 900123 + index * 37,
    email: `${user}@example.com`,
    password: 'birdie18',
    question: "What was your first pet's name?",
    answer: 'Pebbles',
    first,
    last,
    address: `${12 + index} Heron Lane`,
    city: 'Marrowby',
    state: 'TX',
    postalcode: '75001',
    country: 'US',
    phone: `5550100${123 + index}`,
    pass: pass ? { ...pass, expires: at + 260 * DAY } : null,
    ...rest,
  }
}
