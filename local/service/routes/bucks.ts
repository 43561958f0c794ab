import { ACCESS_DENIED } from '../envelope'
import { Refusal, type Answer, type Ask, type Route, type World } from '../types'
import { now, text } from '../world/calendar'

const DAYS_SHOWN = 90
const DAY = 86_400_000

export const routes: Route[] = [
  { method: 'GET', path: '/myaccount/:member/fantasybucks', needs: 'member', answer: history },
]

function history({ member, parts, params }: Ask, world: World): Answer {
  if (String(member!.id) !== parts.member) throw new Refusal(ACCESS_DENIED)
  const since = now(world) - DAYS_SHOWN * DAY
  const rows = world.bucks
    .filter((row) => row.member === member!.id && row.date >= since)
    .sort((one, other) => Number(other.id) - Number(one.id))
  if (!rows.length) throw new Refusal('No transactions found.')

  const limit = Number(params.get('limit')) || 20
  const current = Number(params.get('page')) || 1
  return {
    page: { current, total: Math.ceil(rows.length / limit) },
    transactions: rows
      .slice((current - 1) * limit, current * limit)
      .map(({ id, amount, balance, headline, date }) => ({
        id,
        amount,
        balance,
        headline,
        date: text(date),
      })),
  }
}
