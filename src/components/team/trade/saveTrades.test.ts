/*
 * Runs the whole way from a picked golfer to a saved lineup against a simulated game, and checks
 * both sides: what the screens show and what the game has stored and charged. Most tests pick one
 * golfer, disturb the game or its replies, and then save. The recurring question is whether the
 * member pays exactly once when a reply is lost, a team is switched or the lineup changes
 * elsewhere.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { ask, tell } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { bucksPacks } from '@/components/payment/offers/offersFor'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { useTeamService } from '@/components/team/TeamService'
import { lineupOf, setLineup } from '../../../../local/service/world/lineups'
import { playAs } from '../../../../tests/playAs'
import { saveTrades } from './saveTrades'
import { isFirstLineup } from './tradeRoster'
import { useTradeService } from './TradeService'

vi.mock('@/components/layout/popup')

let game: Awaited<ReturnType<typeof playAs>>
let notices: unknown[]

/** Signs in as Rowan, who has three prepaid trades, and picks a golfer who fits under the salary cap. */
async function pickOne(scene: string, place = 'B3') {
  game = await playAs('rowan', '1501', scene)
  const trades = useTradeService()
  await trades.getRoster()
  const held = new Set(trades.team.roster.map(({ player }) => String(player!.id)))
  const golfers = await usePlayerService().findAll(1)
  trades.trade(
    place,
    golfers.find(({ id, locked }) => !locked && !held.has(String(id)))!,
  )
  // The trade must be valid at this point, so that a later refusal can only come from what the
  // test changes afterwards.
  expect([trades.countTrades(), trades.validate()]).toEqual([1, true])
  // Empties the list of sent requests, so that the tests count just those made from here on.
  game.sent.length = 0
  return trades
}

beforeEach(() => {
  notices = []
  listen('flash:message', (messages) => (notices = messages.map((one) => (one as { text: unknown }).text)))
})

const prepaid = () => useLoginService().getMember()!.trades
const requests = (end: string) => game.sent.filter(({ path }) => path.endsWith(end))

it('saves the lineup as it was at the tap, and updates all screens', async () => {
  const trades = await pickOne('trading')
  const golfer = trades.getPlayer('B3')!
  // Not awaited. The slots are copied before the first pause in saveTrades, so the two changes
  // below reach the shared record but not the order.
  const saving = saveTrades(() => ({ means: 'prepaid' }))
  // While the lineup is being saved, the member picks another golfer and cancels the first trade. The new trade must
  // stay pending, and the first one must be saved all the same.
  const next = { ...golfer, id: 1 }
  trades.trade('B4', next)
  trades.reset('B3')
  expect((await saving).address).toMatch(/^\/member\/team\/1501\/roster\/confirm\/\d/)
  expect(requests('finished.cgi')[0]!.fields).toMatchObject({ B3: String(golfer.id), howpay: 'prepaid' })
  expect(requests('finished.cgi')[0]!.fields.B4).not.toBe('1')
  expect(trades.getTrades().map(({ id }) => id)).toEqual(['B4'])
  expect(trades.getPlayer('B3')!.id).toBe(golfer.id)
  expect(prepaid()).toBe(2)
  // The lineup highlights only the golfer who is new.
  expect(trades.team.roster.filter(({ changed }) => changed).map(({ id }) => id)).toEqual(['B3'])
  trades.reset()
  // The cached lineup must have the saved golfer as well, or B3 would fall back to the former one
  // when the team is opened again.
  const kept = (await useTeamService().getRoster()).team.roster
  expect(kept.find(({ id }) => id === 'B3')!.player!.id).toBe(golfer.id)
})

it('saves the trades of the right team, even if the member opens another one meanwhile', async () => {
  game = await playAs('three', '1509', 'trading')
  const trades = useTradeService()
  await trades.getRoster()
  const golfer = (await usePlayerService().findAll(2)).at(-1)!
  trades.trade('B1', golfer)
  const answer = game.holdReplies('finished.cgi')
  const saving = saveTrades(() => ({ means: 'prepaid' }))
  // The switch has to wait until the lineup is on its way. The check before payment loads the
  // selected team's lineup, so an earlier switch would stop the order as outdated.
  await vi.waitUntil(() => requests('finished.cgi').length)
  useLoginService().setTeam('1601')
  const lineup = () => trades.team.roster.map(({ player }) => player!.id)
  await trades.getRoster()
  const other = lineup()
  answer()
  expect((await saving).address).toContain('/team/1509/')
  expect([trades.team.name, lineup()]).toEqual(['Moving Day', other])
  useLoginService().setTeam('1509')
  // The record on the screen was that of the other team when the reply came, so this golfer can
  // only come from the cached lineup of 1509.
  expect([trades.recall().name, trades.getPlayer('B1')!.id]).toEqual(['Divot Diggers', golfer.id])
})

it('charges once, even if the lineup is refused or its reply is lost', async () => {
  const trades = await pickOne('trading')
  useLoginService().getMember()!.fantasybucks = 3300
  // The game keeps its own balance, so it has to be set here as well as in the signed-in member's
  // record.
  game.world.members.get(5001)!.fantasybucks = 3300
  game.replies['finished.cgi'] = { error: 'Try again.' }
  expect(await saveTrades(() => ({ trades: bucksPacks[0] }))).toMatchObject({ done: false })
  // The pack was bought although the lineup was refused: 3 + 10 = 13 prepaid trades. The trade
  // stays pending, so the next try can use one of them.
  expect([notices, trades.countTrades(), prepaid()]).toEqual([['Try again.'], 1, 13])

  delete game.replies['finished.cgi']
  let isLost = false
  // The assignment inside the condition makes this true once. The first reply is lost and a
  // repeated request gets through.
  game.trouble.with = (path) =>
    path.endsWith('finished.cgi') && !isLost && (isLost = true) ? 'lost' : undefined
  expect((await saveTrades(() => ({ means: 'prepaid' }))).address).toContain('/confirm/')
  expect([trades.countTrades(), prepaid()]).toEqual([0, 12])
  // The pack cost 3200 of the 3300, and the second try took one prepaid trade, from 13 to 12,
  // without buying again.
  expect(useLoginService().getMember()!.fantasybucks).toBe(100)
})

it('confirms a lineup after empty replies only if the game has it', async () => {
  const trades = await pickOne('trading')
  game.replies['finished.cgi'] = ''
  expect(await saveTrades(() => ({ means: 'prepaid' }))).toMatchObject({ done: false })
  expect([notices, trades.countTrades()]).toEqual([['Cannot access. Check network connection.'], 1])

  delete game.replies['finished.cgi']
  // Unlike the fixed empty reply above, this lets the game save the lineup and empties just its
  // answer, so the trade can be confirmed.
  game.trouble.with = (path) => (path.endsWith('finished.cgi') ? 'empty' : undefined)
  expect((await saveTrades(() => ({ means: 'prepaid' }))).address).toContain('/confirm/')
  await vi.waitFor(() => expect([trades.countTrades(), prepaid()]).toEqual([0, 2]))
})

it('uses one trade certificate, and shows how many the team has left', async () => {
  await pickOne('trading')
  vi.mocked(ask).mockResolvedValue('ok')
  const before = Number(game.record().tradecerts)
  expect((await saveTrades(() => ({ means: 'tradecert' }))).done).toBe(true)
  expect([game.record().tradecerts, prepaid()]).toEqual([before - 1, 3])
})

it('charges nothing for the first golfers of a new team', async () => {
  game = await playAs('fresh', '1628', 'trading')
  const trades = useTradeService()
  await trades.getRoster()
  const golfers = (await usePlayerService().findAll(2)).slice(-6)
  trades.team.roster.forEach(({ id }, place) => trades.trade(id, golfers[place]!))
  expect([isFirstLineup(trades.team.roster), prepaid()]).toEqual([true, 0])
  // The member has chosen prepaid trades but has none. Saving six golfers works because a first
  // lineup is sent as free.
  expect((await saveTrades(() => ({ means: 'prepaid' }))).address).toContain('/confirm/')
  expect([isFirstLineup(trades.team.roster), prepaid()]).toEqual([false, 0])
})

/**
 * Looks up the trade when called. The table of cases below is built before a golfer is picked, so
 * its changes must be functions that run later.
 */
const picked = () => useTradeService().getTrades()[0]!

/** Lets the golfer who comes or goes begin to play. */
const start = (golfer: 'player' | 'original') =>
  (game.replies['liveplayers.cgi'] = {
    player: [{ RPPLAYERID: (picked()[golfer] as Player).id, total: 0 }],
  })

/** Puts a golfer into the saved lineup, as if the member had made this trade on another device. */
function tradeElsewhere(place: number, golfer: Player['id']) {
  const lineup = [...lineupOf(game.world, '1501', 13)]
  // Places count from 0 here, so 1 stands for B2 and 2 for B3.
  lineup[place] = String(golfer)
  setLineup(game.world, '1501', 13, lineup)
}

it('keeps a trade that was made on another device, and charges only for the new one', async () => {
  const trades = await pickOne('trading', 'B2')
  const golfer = trades.getPlayer('B2')!
  tradeElsewhere(2, 33059)
  expect((await saveTrades(() => ({ means: 'prepaid' }))).done).toBe(true)
  expect(lineupOf(game.world, '1501', 13).slice(1, 3)).toEqual([String(golfer.id), '33059'])
  expect([trades.getPlayer('B3')!.name, trades.countTrades(), prepaid()]).toEqual(['Cloverett, Bram', 0, 2])
})

it('charges nothing until the lineup could be loaded, and nothing again if it was saved without a reply', async () => {
  await pickOne('trading')
  const member = game.world.members.get(5001)!
  member.fantasybucks = useLoginService().getMember()!.fantasybucks = 6500
  game.trouble.with = (path) => (path.endsWith('/1501/mock') ? 'dropped' : undefined)
  expect((await saveTrades(() => ({ trades: bucksPacks[0] }))).done).toBe(false)
  expect([notices, member.fantasybucks]).toEqual([['Cannot access. Check network connection.'], 6500])

  // The game saves the lineup but its reply is lost, and from then on other requests are dropped
  // too. The app therefore can't find out that the trade went through.
  game.trouble.with = (path) => {
    if (path.endsWith('finished.cgi')) return 'lost'
    return requests('finished.cgi').length ? 'dropped' : undefined
  }
  expect((await saveTrades(() => ({ trades: bucksPacks[0] }))).done).toBe(false)
  delete game.trouble.with
  // The check before payment now finds the golfer in the lineup already. No trade is pending any
  // more, so the order stops before a second pack is bought, and the address has no confirmation
  // number.
  expect(await saveTrades(() => ({ trades: bucksPacks[0] }))).toEqual({
    done: true,
    address: '/member/team/1501/roster',
  })
  // One pack and one trade were charged over all tries: 6500 - 3200 = 3300, and 3 + 10 - 1 = 12.
  expect([notices, member.fantasybucks, member.trades]).toEqual([['Your trades are saved.'], 3300, 12])
  // The member's record is loaded again without being awaited, so the new number may arrive after
  // saveTrades has returned.
  await vi.waitFor(() => expect(prepaid()).toBe(12))
})

it.each<[string, string, () => void, string]>([
  [
    'the golfer who comes has started to play',
    'flex',
    () => start('player'),
    '"Enzo Padgrove" has begun to play and cannot be picked up.',
  ],
  [
    'the golfer who goes has started to play',
    'flex',
    () => start('original'),
    '"Jude Orme-Tallis" is now locked and cannot be traded.',
  ],
  [
    'the golfer who goes was replaced on another device',
    'trading',
    () => tradeElsewhere(1, 33059),
    '"Jude Orme-Tallis" has already been replaced on another device.',
  ],
  [
    'the golfer who comes has another place in the lineup since',
    'trading',
    () => tradeElsewhere(0, picked().player!.id),
    '"Enzo Padgrove" has already joined your lineup on another device.',
  ],
  [
    'the salary of the golfer who comes has risen',
    'trading',
    () => (game.world.golfers.get(String(picked().player!.id))!.salary = 30),
    '"Enzo Padgrove" now costs $30.0.\n$10.0 over the $100 salary cap.',
  ],
])('charges nothing if %s', async (_, scene, change, reason) => {
  const trades = await pickOne(scene, 'B2')
  // Runs after the golfer was picked and checked, so the screen knows nothing of the change until
  // saveTrades loads the lineup anew.
  change()
  expect(await saveTrades(() => ({ means: 'prepaid' }))).toMatchObject({ done: false, isChanged: true })
  expect(vi.mocked(tell).mock.lastCall![1]).toBe(`${reason}\nNothing was charged.`)
  expect(requests('addsaleTrade.cgi')).toEqual([])
  // The member sees the lineup as it is now.
  const saved = lineupOf(game.world, '1501', scene === 'flex' ? 12 : 13)
  // The reset leaves the original golfers, which must match the game's own lineup. Where the trade
  // was made elsewhere, this shows that the originals were updated even though saving was refused.
  trades.reset()
  expect(trades.team.roster.map(({ player }) => String(player!.id))).toEqual(saved)
})
