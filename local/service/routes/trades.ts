import {
  Refusal,
  type Answer,
  type Ask,
  type Lineup,
  type Member,
  type Period,
  type Route,
  type Sale,
  type Team,
  type World,
} from '../types'
import { SEASON, lineupPeriod, tradingPeriod } from '../world/calendar'
import { CAP, NOBODY, SLOTS, costOf, lineupOf, setLineup } from '../world/lineups'
import { once } from '../world/once'
import { keepReceipt, receiptOf, recordedOrder, settle, type Draft } from '../world/orders'
import { capOf, isLocked, memberRecord, rosterRecord } from '../world/records'
import { tradeLines } from './ordering'

/** Teams with these access codes can't change their lineup. "-" stands for a team without a code. */
const REFUSED = 'AD-'

export const routes: Route[] = [
  { method: 'POST', path: '/scripts/addsaleTrade.cgi', needs: 'team', refuses: REFUSED, answer: payment },
  { method: 'POST', path: '/scripts/finished.cgi', needs: 'team', refuses: REFUSED, answer: lineup },
]

function openPeriod(world: World): Period {
  const period = tradingPeriod(world)
  if (!period) throw new Refusal('Trading is closed.')
  return period
}

function isFree(team: Team, period: Period): boolean {
  return period.free || team.code === 'U'
}

// ---------------------------------------------------------------- payment

/**
 * Adds the trades that the member has bought to their account. The next request saves the lineup and uses them up.
 */
function payment(ask: Ask, world: World): Answer {
  const { member, params } = ask
  const { sale } = once(world, `trade|${member!.id}`, params.get('transaction'), () => ({
    sale: payForTrades(ask, world),
  }))
  keepReceipt(world, member!, sale)
  return { member: memberRecord(member!), sale }
}

function payForTrades({ member, team, params }: Ask, world: World): Sale {
  // The game may have accepted this order before trading ended. If it is repeated later, it must get the same reply.
  const earlier = !tradingPeriod(world) && recordedOrder(world, params)
  if (earlier) return earlier
  const period = openPeriod(world)
  const howpay = params.get('howpay') ?? ''
  if (!OWN_MEANS.includes(howpay)) {
    return settle(world, { member: member!, team: team!, lines: tradeLines(howpay, params), params })
  }
  // The member pays with trades that they already have. The request may also report a pack from a phone's store,
  // which adds trades.
  const isFirst = lineupOf(world, team!.id, lineupPeriod(world)) === NOBODY
  const verify = (draft: Draft) => checkMeans(draft.member, draft.team!, isFirst ? 0 : 1, howpay, period)
  return settle(world, { member: member!, team: team!, lines: [], params, mayBeEmpty: true, verify })
}

const OWN_MEANS = ['free', 'prepaid', 'tradecert']

/**
 * Refuses the order if the member can't pay for the trades in the chosen way. A certificate pays for a whole lineup,
 * a prepaid trade for one golfer.
 */
function checkMeans(member: Member, team: Team, changes: number, howpay: string, period: Period): void {
  if (isFree(team, period)) return
  if (!howpay) throw new Refusal('Choose how to pay for your trades.')
  if (howpay === 'free') throw new Refusal('These trades are not free.')
  if (howpay === 'tradecert') {
    if (!team.certificates) throw new Refusal('This team has no trade certificate left.')
  } else if (member.trades < changes) throw new Refusal('You do not have enough prepaid trades.')
}

// ---------------------------------------------------------------- lineup

/**
 * Saves a lineup. If the app sends the same lineup again, the member isn't charged again, even after trading has
 * ended.
 */
function lineup({ member, team, params }: Ask, world: World): Answer {
  const held = lineupOf(world, team!.id, lineupPeriod(world))
  const wanted = SLOTS.map((slot) => params.get(slot) ?? '')
  const changes = SLOTS.filter((_, slot) => wanted[slot] !== held[slot]).length
  if (changes || held === NOBODY) {
    const period = openPeriod(world)
    check(world, team!, period, held, wanted)
    if (held !== NOBODY) spend(member!, team!, changes, params.get('howpay') ?? '', period)
    setLineup(world, team!.id, period.number, wanted)
    // If trading stays open while golfers play, the team gets points for the current period, too.
    team!.since = Math.min(team!.since, period.number)
  }
  return {
    team: rosterRecord(world, team!),
    member: memberRecord(member!),
    sale: receiptOf(world, member!, params.get('saleid')),
  }
}

function check(world: World, team: Team, { number }: Period, held: Lineup, wanted: Lineup): void {
  if (wanted.includes('')) throw new Refusal('Choose six golfers.')
  if (wanted.some((id) => !world.golfers.has(id))) throw new Refusal('Golfer not found.')
  if (new Set(wanted).size < wanted.length) throw new Refusal('A golfer can only be in your lineup once.')
  const traded = SLOTS.flatMap((_, slot) => (wanted[slot] === held[slot] ? [] : [held[slot]!, wanted[slot]!]))
  const locked = traded.find((id) => id && isLocked(world, id, number))
  if (locked) throw new Refusal(`${world.golfers.get(locked)!.name} has already started.`)
  const cap = number > SEASON ? Math.max(CAP, capOf(world, team) ?? 0) : CAP
  if (costOf(world, wanted) > cap) throw new Refusal(`Your lineup is over the salary cap of $${cap} million.`)
}

function spend(member: Member, team: Team, changes: number, howpay: string, period: Period): void {
  checkMeans(member, team, changes, howpay, period)
  if (isFree(team, period)) return
  if (howpay === 'tradecert') team.certificates--
  else member.trades -= changes
}
