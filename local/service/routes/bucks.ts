/*
 * Lists a member's transactions of the last 90 days, highest id first, one page at a time.
 */
import { ACCESS_DENIED } from '../envelope'
import { Refusal, type Answer, type Ask, type Route, type World } from '../types'
import { DAY, now, text } from '../world/calendar'
import { paged } from './paged'

const DAYS_SHOWN = 90

export const routes: Route[] = [
  { method: 'GET', path: '/myaccount/:member/fantasybucks', needs: 'member', answer: history },
]

function history({ member, parts, params }: Ask, world: World): Answer {
  // Members can read only their own history. The path part is text, so the id is converted before
  // the comparison.
  if (String(member!.id) !== parts.member) throw new Refusal(ACCESS_DENIED)
  const since = now(world) - DAYS_SHOWN * DAY
  // `filter` returns a new array, so sorting in place leaves `world.bucks` in its order. Ids are
  // compared as numbers, which puts 10 before 9.
  const rows = world.bucks
    .filter((row) => row.member === member!.id && row.date >= since)
    .sort((one, other) => Number(other.id) - Number(one.id))
  if (!rows.length) throw new Refusal('No transactions found.')

  const { page, items } = paged(rows, params)
  return {
    page,
    transactions: items.map(({ id, amount, balance, headline, date }) => ({
      id,
      amount,
      balance,
      headline,
      date: text(date),
    })),
  }
}
