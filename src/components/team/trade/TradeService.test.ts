/*
 * Tests the shared record of a team's lineup and pending trades against a simulated game server. A
 * test writes the lineup that the server will return, selects the team and loads it, then trades,
 * loads again, signs out or opens another team, and compares the record with what the member
 * should see. The table at the end passes ready lineups straight to the validation, so it loads no
 * lineup.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { Outdated } from '@/app/request'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService } from '@/components/live/LiveStatsService'
import { useLoginService } from '@/components/login/LoginService'
import { startGameServer } from '../../../../tests/gameServer'
import { useTradeService, type TradeSlot } from './TradeService'

let server: ReturnType<typeof startGameServer>

/**
 * Names have the last name first, while the errors expected below turn them round: "Last101,
 * First" is shown as "First Last101".
 */
const golfer = (id: number | string, more = {}) => ({ id, name: `Last${id}, First`, salary: 10, ...more })

beforeEach(async () => {
  server = startGameServer('trading')
  await useGameService().load()
  await useLoginService().login({ email: 'three@example.com', password: 'birdie18' })
})

/** Sets the lineup that the server returns. `players` has the golfers by place. */
const holds = (team: string, players: Record<string, object | undefined>, facts = {}) => {
  const roster = Object.entries(players).map(([id, player]) => ({ id, player, locked: false }))
  server.replies[`${team}/mock`] = { team: { id: team, name: `Team ${team}`, code: 'C', ...facts, roster } }
}

async function open(team = '1509') {
  // Must come before the request, because the store rejects a lineup whose id isn't that of the
  // selected team.
  useLoginService().setTeam(team)
  const trades = useTradeService()
  await trades.getRoster()
  return trades
}

describe('a trade', () => {
  it('stays pending until it is canceled', async () => {
    holds('1509', { B1: golfer(101), B2: undefined })
    const trades = await open()
    const told = vi.fn()
    listen('event:updateRoster', told)
    expect(trades.trade('101', golfer(201))).toBe(true)
    expect(trades.trade('B2', golfer(202))).toBe(true)
    expect(trades.trade('B7', golfer(203))).toBe(false)
    expect(trades.getTrades().map(({ id }) => id)).toEqual(['B1', 'B2'])
    trades.reset('B2')
    expect(trades.getPlayer('B2')).toBeUndefined()
    trades.reset()
    expect(trades.getPlayer('B1')!.id).toBe(101)
    expect(trades.countTrades()).toBe(0)
    // Two resets ran, but only the one for a single place broadcasts the event. A reset without an
    // id is silent.
    expect(told).toHaveBeenCalledOnce()
  })

  it('stays pending when the lineup is loaded again, and the golfers’ records are updated in place', async () => {
    holds('1509', { B1: golfer(101), B2: golfer(102, { status: { name: 'Bye' } }), B3: golfer(103) })
    const trades = await open()
    const shown = trades.getPlayer('B2')!
    trades.trade('B1', golfer(201))
    // B1 still has the golfer who is being traded away, B2 has the same golfer with a text id and
    // new facts, and B9 is a place that the shown lineup lacks, so it must be skipped and not
    // added.
    holds('1509', { B1: golfer(101), B2: golfer('102', { salary: 11 }), B3: golfer(303), B9: golfer(9) })
    await trades.getRoster(true)
    expect(trades.team.roster.map(({ id, player }) => [id, player!.id])).toEqual([
      ['B1', 201],
      ['B2', '102'],
      // This golfer was traded on another device, so there is nothing to pay for.
      ['B3', 303],
    ])
    // This record was taken before the reload. It has the new salary and has lost its status, so
    // it was changed and not replaced, and whoever holds it stays up to date.
    expect(shown).toEqual(golfer('102', { salary: 11 }))
    expect(trades.getTrades().map(({ id }) => id)).toEqual(['B1'])
  })

  it('finds its place even after the server has sent an empty lineup', async () => {
    holds('1509', {})
    const trades = await open()
    // B1 goes from golfer 101 to empty and on to 102. With no trade pending, the reset must leave
    // what the last reply had, so the original has to follow the server through the empty place
    // too.
    for (const player of [golfer(101), undefined, golfer(102)]) {
      holds('1509', player ? { B1: player } : {})
      await trades.getRoster(true)
      trades.reset()
      expect(trades.getPlayer('B1')).toEqual(player)
    }
    expect(trades.team.roster).toHaveLength(6)
  })

  it('is lost at sign-out, even if the same member signs in again', async () => {
    holds('1509', { B1: golfer(101) })
    const trades = await open()
    trades.trade('B1', golfer(201))
    // The logout event replaces the record with one that has no team id. Otherwise the id would
    // match again after the next sign-in, and the trade would survive.
    useLoginService().logout()
    await useLoginService().login({ email: 'three@example.com', password: 'birdie18' })
    expect((await open()).getPlayer('B1')!.id).toBe(101)
  })

  it('is lost when another team is selected, and a late answer never changes that team', async () => {
    holds('1509', { B1: golfer(101) })
    holds('1601', { B1: golfer(601) })
    const trades = await open()
    trades.trade('B1', golfer(201))
    const release = server.holdReplies('1509/mock')
    const late = trades.getRoster(true)
    await open('1601')
    release()
    // A failed renewal is normally just logged if the selected team's lineup is on the screen.
    // Outdated is passed on, because the answer belongs to a team that is no longer selected.
    await expect(late).rejects.toThrow(Outdated)
    expect(trades.team).toMatchObject({ id: '1601', roster: [{ player: { id: 601 } }] })
    expect(trades.countTrades()).toBe(0)
  })
})

it('counts picked golfers in the salary total, and updates locks when the lineup is loaded again', async () => {
  holds('1509', { B1: golfer(101), B2: golfer(102) }, { salarytotal: 20 })
  const trades = await open()
  trades.team.roster[0]!.locked = true
  trades.trade('B1', golfer(201, { salary: 15 }))
  server.replies['1509/mock'] = {
    team: {
      ...{ id: '1509', name: 'Team 1509', code: 'C', salarytotal: 20 },
      roster: [
        { id: 'B1', player: golfer(101), locked: false },
        { id: 'B2', player: golfer(102), locked: true },
      ],
    },
  }
  await trades.getRoster(true)
  // The server's total of 20 includes golfer 101 at 10. With golfer 201 at 15 in that place, it
  // becomes 20 - 10 + 15 = 25.
  expect(Number(trades.team.salarytotal)).toBe(25)
  expect(trades.team.roster.slice(0, 2).map(({ locked }) => locked)).toEqual([false, true])
})

it('refuses a trade if either golfer has started to play', async () => {
  server = startGameServer('flex')
  await useGameService().load()
  holds('1509', { B1: golfer(101), B2: golfer(102), B3: golfer(103) })
  const trades = await open()
  for (const place of [1, 2, 3]) trades.trade(`B${place}`, golfer(200 + place))
  server.replies['liveplayers.cgi'] = { player: [101, 202].map((id) => ({ RPPLAYERID: id, total: 0 })) }
  await useLiveStatsService().findAll(undefined, true)
  await trades.getRoster(true)
  // The lock of a place depends on the golfer who was there first. Golfer 102 hasn't started, so
  // B2 stays open, and the start of golfer 202 shows up as the second error instead.
  expect(trades.team.roster.map(({ locked }) => locked)).toEqual([true, false, false])
  trades.validate()
  expect(trades.getErrors()).toEqual([
    '"First Last101" is now locked and cannot be traded.',
    '"First Last202" has begun to play and cannot be picked up.',
  ])
})

it('never returns another team’s lineup when the network fails', async () => {
  holds('1509', { B1: golfer(101) })
  const trades = await open()
  for (const team of ['1509', '1601']) server.replies[`${team}/mock`] = new Error('no network')
  expect((await trades.getRoster(true)).roster[0]!.player!.id).toBe(101)
  useLoginService().setTeam('1601')
  // No lineup of 1601 is known to fall back on, so the error reaches the caller and the record
  // stays empty instead of keeping the golfers of 1509.
  await expect(trades.getRoster()).rejects.toThrow('Cannot access.')
  expect(trades.team.id).toBeUndefined()
  useLoginService().logout()
  useLoginService().setTeam('1509')
  expect(trades.recall().id).toBeUndefined()
})

const six = [20, 20, 20, 20, 10, 10].map((salary, index) => golfer(index + 1, { salary }))
/**
 * The keys of the changes are place numbers from 1. The lookup uses "in" because undefined is a
 * change too: it empties the place. The original stays, so a changed place is a pending trade. B5
 * is locked, which matters once its golfer is replaced.
 */
const lineup = (changes: Record<number, object | undefined> = {}): TradeSlot[] =>
  six.map((player, index) => ({
    id: `B${index + 1}`,
    player: index + 1 in changes ? (changes[index + 1] as TradeSlot['player']) : player,
    original: player,
    originalId: player.id,
    locked: index === 4,
  }))

// An incomplete lineup gets no error about the cap: 20 + 20 + 20 + 10 + 90 = 160 is merely
// invalid. A golfer in three places gives two errors, one for each copy after the first. Salaries
// and caps may be text: 80 + 10 + 10.1 is 0.1 over 100.
it.each([
  ['exactly at the cap', lineup(), undefined, true, []],
  [
    'exactly at the cap, though the sum of the decimals is 100.00000000000001',
    [13.5, 21.2, 19.5, 19.6, 10.3, 15.9].map((salary, index) => ({
      id: `B${index + 1}`,
      player: golfer(index + 1, { salary }),
      originalId: index + 1,
    })),
    100,
    true,
    [],
  ],
  [
    'with a golfer who stays and has begun to play',
    lineup({ 3: { ...six[2], locked: true } }),
    100,
    true,
    [],
  ],
  [
    'over the cap',
    lineup({ 6: golfer(9, { salary: '10.1' }) }),
    '',
    false,
    ['$0.1 over the $100 salary cap.'],
  ],
  ['under a cap won for the playoffs', lineup({ 6: golfer(9, { salary: 15 }) }), '105.0', true, []],
  ['over a lower cap', lineup(), '80.0', false, ['$20.0 over the $80 salary cap.']],
  ['dear, with an empty place', lineup({ 1: undefined, 6: golfer(9, { salary: 90 }) }), 100, false, []],
  [
    'with a golfer three times',
    lineup({ 2: golfer(1, { position: 'G' }), 3: golfer(1) }),
    100,
    false,
    ['"First Last1" (G) selected multiple times.', '"First Last1" selected multiple times.'],
  ],
  [
    'without a golfer who has begun to play',
    lineup({ 5: golfer(9) }),
    100,
    false,
    ['"First Last5" is now locked and cannot be traded.'],
  ],
])('checks a lineup %s', (_, roster, razevivez, isValid, errors) => {
  const trades = useTradeService()
  expect(trades.validate({ roster, razevivez })).toBe(isValid)
  expect(trades.getErrors()).toEqual(errors)
})
