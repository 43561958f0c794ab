// @vitest-environment node
import { expect, it, vi } from 'vitest'
import type { World } from '../types'
import { MINUTE, now, wall } from '../world/calendar'
import { costOf, lineupOf } from '../world/lineups'
import { memberByEmail } from '../world/accounts'
import { teamsOf } from '../world/records'
import { createWorld, setClock } from '../world/seed'
import { Season } from '../world/standings'
import { asker } from './audit'
import type { Body } from './client'

/**
 * Returns a member's data. Screens and tests rely on these members being in certain situations, so these must not
 * depend on the season's random numbers.
 */
function visit(world: World, user: string) {
  const member = memberByEmail(world, `${user}@example.com`)!
  // The token's text is simply the user name, so `asker` can act for the member without a sign-in.
  world.tokens.set(user, { text: user, member: member.id, ended: false })
  // This takes the first team and needs one to exist, because the lineup is read from it at once.
  const [team] = teamsOf(world, member)
  const { get } = asker(world, user)
  const ask = (page: string): Body => get(`/golf/razevivez/team/${team!.id}/${page}`)
  return { member, team: team!, get, ask, lineup: lineupOf(world, team!.id, 12) }
}

it('has a member for each kind of unusual lineup', () => {
  const world = createWorld('live')
  // This is 1.5 above the cap of 100, which rowan's lineup respects at the end of this test.
  expect(costOf(world, visit(world, 'overcap').lineup)).toBe(101.5)

  const injuries = (lineup: string[]) => lineup.filter((id) => world.golfers.get(id)?.injury).length
  const { lineup } = visit(world, 'gaps')
  // One slot is empty and one golfer is injured.
  expect([lineup.filter((id) => !id).length, injuries(lineup)]).toEqual([1, 1])

  const injured = visit(world, 'injured')
  expect(injuries(injured.lineup)).toBe(2)
  // The box score lists the opponent too, so the member's own team is picked out. Of its two
  // injured golfers, just one may carry a status.
  const [own] = injured.ask('boxscore').boxscore.team.filter(({ id }: Body) => id === injured.team.id)
  expect(own.roster.filter(({ status }: Body) => status)).toHaveLength(1)

  expect(visit(world, 'fresh').ask('mock').error).toBe('No roster.')
  expect(costOf(world, visit(world, 'rowan').lineup)).toBeLessThanOrEqual(100)
})

it('has a team without an opponent, a disqualified team and one that wins often', () => {
  const world = createWorld('live')
  // The box score has one entry for each side, so a single entry means that there is no opponent.
  expect(visit(world, 'alone').ask('boxscore').boxscore.team).toHaveLength(1)
  expect(visit(world, 'disqualified').ask('week').individual).toMatchObject({ disqualified: 'Y', week: 0 })

  const playoffs = createWorld('playoffs-3')
  const season = new Season(playoffs)
  const { team } = visit(playoffs, 'topten')
  const places = playoffs.periods.map(({ number }) => season.places(number, 'week').get(team.id)!)
  // The highest number is the worst place, so the team was among the first 100 in each period. A
  // period without a place would give NaN and fail.
  expect(Math.max(...places)).toBeLessThanOrEqual(100)
  expect(season.bowlOf(team, 21)?.name).toBe('Qorvanta Gold Bowl')
})

it("changes the leader of rowan's matchup within minutes of play", () => {
  const world = createWorld('live')
  const { ask, team } = visit(world, 'rowan')
  const leads = () => {
    // `toSorted` leaves the reply as it is and puts the higher total first, so the first entry is
    // the leader.
    const { total, id } = ask('boxscore').boxscore.team.toSorted((a: Body, b: Body) => b.total - a.total)[0]
    return { isAhead: id === team.id, total }
  }
  const before = leads()
  // The replies must follow this change, so `leads` asks for the box score again instead of
  // keeping the old one.
  world.play = { speed: 0, from: world.play.from + 8 * MINUTE, since: now(world) }
  expect(leads().isAhead).not.toBe(before.isAhead)
  expect(before.total).toBeGreaterThan(1_000_000)
})

it('creates the same season for the same seed, and another one for another seed', async () => {
  const season = async (day: string, seed?: number) => {
    // The system date differs between the calls, while the world's own clock is set to the same
    // moment below. Equal results therefore show that no reply depends on the real date.
    vi.setSystemTime(`${day}Z`)
    const world = createWorld('between-rounds', seed)
    setClock(world, wall('2026-06-12 14:05:00'))
    const { get, ask } = visit(world, 'rich')
    const own = ['mock', 'boxscore', 'standings', 'week', 'matchup', 'messages'].map(ask)
    const open = ['news', 'player/news', 'player', 'player/33010', 'schedule/13']
    const member = [get('/myaccount/5010/fantasybucks'), get('/scripts/registerform.cgi')]
    // As text, the replies are also compared in the order of their fields and entries.
    return JSON.stringify([own, open.map((page) => get(`/golf/razevivez/${page}`)), member])
  }
  const first = await season('2026-02-03 04:05:06')
  expect(await season('2027-08-09 10:11:12')).toBe(first)
  expect(await season('2027-08-09 10:11:12', 5)).not.toBe(first)
  // The system date would otherwise stay changed for tests that run later.
  vi.useRealTimers()
})
