// @vitest-environment node
import { expect, it } from 'vitest'
import type { World } from '../types'
import { MINUTE, now } from '../world/calendar'
import { setSpeed, step } from '../world/play'
import { createWorld } from '../world/seed'
import { asker } from './audit'
import type { Body } from './client'

/**
 * Stops play and gives every team that has a member a token whose text is the team's id. That is
 * why `as('1501')` can use the id both as the token and as the `team` field.
 */
function season(scene: string) {
  const world = createWorld(scene)
  setSpeed(world, 0)
  for (const { id, member } of [...world.teams.values()]) {
    if (member) world.tokens.set(id, { text: id, member, ended: false })
  }
  const as = (team: string) => (path: string, fields: object) =>
    asker(world, team).get(`/javascript/${path}.cgi`, { team, ...fields }) as Body
  return { world, as, ask: as('1501') }
}

/**
 * Moves the point that play has reached forward while the clock stays where it is. Speed 0 keeps
 * play there, so the waits of one test add up.
 */
const wait = (world: World, minutes: number) => {
  world.play = { speed: 0, from: world.play.from + minutes * MINUTE, since: now(world) }
}

it('lists a tournament as live while it is played and for five more minutes', () => {
  const { world, ask } = season('live')
  const statuses = () => {
    const feeds = [
      ask('livestats', {}),
      ask('livestats', { event: '7012' }),
      ask('liveplayers', {}),
      ask('livestandings', {}),
    ]
    // An event can be a list, a single object or missing, depending on the feed. Collecting the
    // statuses in a set leaves one value only if all four feeds agree, and `undefined` if none of
    // them lists the tournament.
    return [...new Set(feeds.map(({ event }) => event && [event].flat()[0].STATUS))]
  }
  expect(statuses()).toEqual(['Round 2'])
  step(world, 'round')
  wait(world, 4)
  expect(statuses()).toEqual(['End of Round 2'])
  // Together with the wait above, this makes exactly five minutes, at which the tournament is
  // already gone. The golfers are still listed.
  wait(world, 1)
  expect(statuses()).toEqual([undefined])
  expect(ask('liveplayers', {}).player).toHaveLength(140)
  step(world, 'end')
  expect(statuses()).toEqual(['Finished'])
})

it('locks golfers for trades when they start to play', () => {
  const { world, ask } = season('flex')
  // A golfer has no total until they start to play, so counting the totals counts those who have
  // started.
  const started = () => ask('liveplayers', {}).player.filter((one: Body) => one.total !== undefined).length
  const before = started()
  expect(before).toBeGreaterThan(0)
  // Some golfers must have started and some must still be waiting, or playing one more hole could
  // not raise the number.
  expect(before).toBeLessThan(130)
  step(world, 'hole')
  expect(started()).toBeGreaterThan(before)
})

it('sends a single tournament with only its own golfers', () => {
  // When one tournament is asked for, `event` is a single object and not a list. Its 132 golfers
  // are fewer than the 140 of the whole season.
  const { event, player } = season('live').ask('livestats', { event: '7012' })
  expect(event).toMatchObject({ EVENT_ID: '7012', STATUS: 'Round 2' })
  expect(event.team).toBeUndefined()
  expect(player).toHaveLength(132)
})

it('has no live points after scoring has ended', () => {
  const { ask } = season('trading')
  expect(ask('livestats', {}).error).toBe('No live stats available.')
  expect(ask('livestandings', { week: 12 }).error).toBe('No standings available.')
  // This reply must not be an error, because the app's page about the golfer would break.
  expect(ask('liveplayers', { playerid: '33010', week: 13 })).toMatchObject({ week: 13, player: [{}] })
})

it('changes the date of live standings only if a row has changed', () => {
  const { world, as } = season('live')
  // Maps the rows of a reply, as text, to all dates that were sent with them. The date is not part
  // of the key, so equal rows meet in one entry even if their dates differ.
  const dates = new Map<string, Set<string>>()
  const read = (team: string, fields: object) => {
    const { standings, buddy, own } = as(team)('livestandings', fields)
    const rows = JSON.stringify([standings.teams, buddy, own])
    dates.set(rows, (dates.get(rows) ?? new Set()).add(standings.updated))
  }
  for (let hole = 0; hole < 3; hole++) {
    for (const team of ['1501', '1524', '1543']) {
      // The repeated request must give the same date as the first, and so must asking for the
      // current week by its number.
      for (const fields of [{}, { week: 12 }, {}]) read(team, fields)
    }
    step(world, 'hole')
  }
  const given = [...dates.values()]
  // One date for each list means that it doesn't change while the rows are the same. The next
  // check adds that different rows never share a date.
  expect(given.map(({ size }) => size)).toEqual(given.map(() => 1))
  expect(new Set(given.flatMap((each) => [...each])).size).toBe(given.length)
  // There are five different lists after each of the three holes: two of the teams play in the same league, so they
  // share one.
  expect(given).toHaveLength(3 * 5)
})
