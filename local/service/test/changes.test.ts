// @vitest-environment node
import { describe, expect, it } from 'vitest'
import type { World } from '../types'
import { SLOTS, lineupOf } from '../world/lineups'
import { force, setSpeed, step } from '../world/play'
import { isLocked } from '../world/records'
import { createWorld } from '../world/seed'
import { asker, audit } from './audit'

/**
 * Returns the first 20 contradictions between replies. There may be thousands, and a few are enough to see what is
 * wrong.
 */
const disagreements = (world: World) => audit(world).slice(0, 20)

// Every test here audits the replies of a whole world, the first one four times over, which needs
// more time than the usual limit for a test.
describe('all replies to all teams agree', { timeout: 60_000 }, () => {
  it('while a tournament is played to its end', () => {
    const world = createWorld('live')
    // With speed 0, play moves on only through `step`. Otherwise the scores could change between
    // two replies of the same audit and look like a contradiction.
    setSpeed(world, 0)
    for (const by of ['hole', 'round', 'hole', 'end'] as const) {
      step(world, by)
      expect(disagreements(world)).toEqual([])
    }
  })

  it.each(['Suspended', 'Cancelled', 'Postponed'] as const)('of a tournament that is %s', (status) => {
    const world = createWorld('live')
    // Each status gets a world of its own, so no forced status can affect the next case.
    force(world, world.tournaments.get('7012')!, status)
    expect(disagreements(world)).toEqual([])
  })

  it('after members have joined, bought, traded, written and left', () => {
    const world = createWorld('flex')
    // Signs in without a token first, then returns an asker that carries the token from the reply.
    // Requests through it are made in that member's name.
    const member = (user: string) => {
      const { post } = asker(world, '')
      const { token } = post('/scripts/authenticate.cgi', {
        email: `${user}@example.com`,
        password: 'birdie18',
      }).member
      return asker(world, token)
    }
    const card = { creditcardnumber: '4111111111111111', creditcardexp: '1230', creditcardverif: '111' }

    const newcomer = member('noteam')
    const joined = newcomer.post('/golf/razevivez/register/confirm', {
      package: '100070',
      teamname: 'Late Arrivals',
      numTrades: '',
      ...card,
    })
    // Needs the id from the registration reply, so joining has to come first. The lineup is chosen
    // from golfers who are still free in period 12.
    const picked = newcomer.post('/scripts/finished.cgi', { team: joined.team.id, ...cheapest(world) })
    const upgrade = '/golf/razevivez/team/1515/upgrade/confirm'
    const bought = member('pass').post(upgrade, { package: '100127', addon: '14', numTrades: '10', ...card })
    const traded = member('rich').post('/scripts/finished.cgi', {
      team: '1519',
      howpay: 'prepaid',
      ...swapped(world),
    })
    const written = member('rowan').post('/golf/razevivez/team/1501/messages/email', {
      subject: 'Hello',
      message: 'All of you',
      rteamid: ['1502', '1503'],
    })
    // Kept apart from the other replies, because switching the account off is answered with an
    // error: the member is no longer logged in.
    const left = member('leaver').post('/scripts/myaccount.cgi', {
      action: 'update',
      active: 'N',
      oldpass: 'birdie18',
    })

    const done = [joined, picked, bought, traded, written]
    // Compares lists instead of checking the replies one by one, so a failure shows the text of
    // the error and, by its position, which request caused it.
    expect(done.map(({ error }) => error)).toEqual(done.map(() => undefined))
    expect(left.error).toBe('Not logged in.')
    expect(disagreements(world)).toEqual([])
  })
})

/** Returns the six cheapest golfers who haven't started to play, as the request fields of a lineup. */
function cheapest(world: World) {
  // The period must be the one being played in the scene, 12, or the locks would be those of other
  // lineups.
  const free = [...world.golfers.values()].filter(({ id }) => !isLocked(world, id, 12))
  // `filter` has already made a new array, so sorting in place doesn't touch the world. The lookup
  // below relies on there being at least as many free golfers as slots.
  const chosen = free.sort((a, b) => a.salary - b.salary).slice(0, 6)
  return Object.fromEntries(SLOTS.map((slot, index) => [slot, chosen[index]!.id]))
}

/** Returns the lineup of team 1519 with one golfer replaced by a cheaper one. Neither of them has started to play. */
function swapped(world: World) {
  const lineup = lineupOf(world, '1519', 12)
  const salary = (id: string) => world.golfers.get(id)!.salary
  const isFree = (id: string) => !isLocked(world, id, 12)
  const out = lineup.find(isFree)!
  // The new golfer must be free, must not be in the lineup already, and must cost less than the
  // one who leaves. The salaries of the lineup therefore add up to less than before, and no golfer
  // appears twice.
  const coming = [...world.golfers.keys()].find(
    (id) => isFree(id) && !lineup.includes(id) && salary(id) < salary(out),
  )!
  // Every other golfer keeps their slot, so the request differs from the current lineup in exactly
  // one place.
  return Object.fromEntries(
    SLOTS.map((slot, index) => [slot, lineup[index] === out ? coming : lineup[index]!]),
  )
}
