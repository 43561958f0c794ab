import { broadcast } from '@/app/events'
import { isRecord, sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { tradesFree } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { sendLineup } from '@/components/payment/checkout/sendLineup'
import { choiceFields } from '@/components/payment/orders/orderRequest'
import type { Choice, Recorded, Sale } from '@/components/payment/types'
import { fullname } from '@/components/player/golferTexts'
import { useTeamService } from '@/components/team/TeamService'
import { trackTrades } from './trackTrades'
import { isPending, settleTrades, type TradeSlot } from './tradeRoster'
import { useTradeService } from './TradeService'

/**
 * Pays for the pending trades in the way that the member has chosen, and saves the lineup as it is at this tap. Gives
 * the address of the lineup with its confirmation; nothing when the trades still wait, which a notice has explained.
 */
export async function saveTrades(
  choice: Choice,
  store?: string,
  whenRefused?: () => void,
): Promise<string | undefined> {
  const trades = useTradeService()
  const { team } = trades
  const roster = team.roster.map((slot) => ({ ...slot }))
  const isFree = !!useGameService().isFreeTrading() || tradesFree(team)

  async function deliver({ sale }: Recorded): Promise<Sale | undefined> {
    const reply = await sendLineup(team.id, sale, places(roster), {
      howpay: isFree ? 'free' : choiceFields('trades', choice, store).howpay,
    })
    if (isRecord(reply.member)) useLoginService().updateMember(reply.member)
    const { roster: _, ...facts } = isRecord(reply.team) ? reply.team : {}
    // Another team may have been opened since.
    if (sameId(trades.team.id, team.id)) {
      Object.assign(trades.team, facts)
      settleTrades(trades.team.roster, roster)
      useTeamService().updateRoster(trades.team)
    }
    broadcast('event:updateRoster')
    return isRecord(reply.sale) ? (reply.sale as Sale) : undefined
  }

  const { done, refused, sale } = await useCheckoutService().pay({
    kind: 'trades',
    team,
    choice,
    store,
    trades: roster.filter(isPending).map(wording),
    deliver,
  })
  if (refused) whenRefused?.()
  if (!done) return undefined
  trackTrades('finished')
  const address = `/member/team/${encodeURIComponent(team.id)}/roster`
  return sale?.confirmation ? `${address}/confirm/${encodeURIComponent(String(sale.confirmation))}` : address
}

/** Golfers by place; an empty one keeps the golfer whom the server holds there. */
const places = (roster: TradeSlot[]) =>
  Object.fromEntries(
    roster.flatMap(({ id, player, originalId }) => {
      const golfer = player?.id ?? (originalId || undefined)
      return golfer === undefined ? [] : [[id, golfer]]
    }),
  )

/** `"Alden Marsh" for "Rowan Pike"`, in the order of the lineup. */
function wording({ original, player }: TradeSlot): string {
  const comes = `"${fullname(player?.name)}"`
  return original ? `"${fullname(original.name)}" for ${comes}` : `Pick up ${comes}`
}
