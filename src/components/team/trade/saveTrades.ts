import { broadcast } from '@/app/events'
import { isRecord, sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { tradesFree } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { sendLineup } from '@/components/payment/checkout/sendLineup'
import { choiceFields } from '@/components/payment/orders/orderRequest'
import type { Choice, Outcome, Receipt, Sale } from '@/components/payment/types'
import { fullname } from '@/components/player/golferTexts'
import { useTeamService } from '@/components/team/TeamService'
import { lockTrades } from './lockTrades'
import { trackTrades } from './trackTrades'
import { checkLineup, isPending, settleTrades, type TradeSlot } from './tradeRoster'
import { useTradeService } from './TradeService'

interface Saved extends Outcome {
  /**
   * The address of the lineup with the confirmation. Missing if the trades weren't saved. The member has then already
   * seen a notice.
   */
  address?: string
}

/**
 * Pays for the pending trades as the member has chosen, and saves the lineup. Later changes to the lineup aren't
 * included.
 */
export async function saveTrades(choice: Choice, store?: string): Promise<Saved> {
  const trades = useTradeService()
  const { team } = trades
  const roster = team.roster.map((slot) => ({ ...slot }))
  const isFree = !!useGameService().isFreeTrading() || tradesFree(team)

  /**
   * Checks the lineup again before a store charges the member. Otherwise they might pay for trades that the game then
   * refuses, because a golfer has started to play.
   */
  async function check(): Promise<void> {
    await lockTrades(roster, true)
    const [problem] = checkLineup({ ...team, roster }).errors
    if (problem) throw new Error(problem)
  }

  async function deliver({ sale }: Receipt): Promise<Sale | undefined> {
    const reply = await sendLineup(team.id, sale, golfersByPlace(roster), {
      howpay: isFree ? 'free' : choiceFields('trades', choice, store).howpay,
    })
    if (isRecord(reply.member)) useLoginService().updateMember(reply.member)
    const { roster: _, ...facts } = isRecord(reply.team) ? reply.team : {}
    // The member may have selected another team meanwhile. Then update this team's own record.
    const saved = sameId(trades.team.id, team.id) ? trades.team : team
    Object.assign(saved, facts)
    settleTrades(saved.roster, roster)
    useTeamService().updateRoster(saved)
    broadcast('event:updateRoster')
    return isRecord(reply.sale) ? (reply.sale as Sale) : undefined
  }

  const outcome = await useCheckoutService().pay({
    kind: 'trades',
    team,
    choice,
    store,
    trades: roster.filter(isPending).map(wording),
    check,
    deliver,
  })
  if (!outcome.done) return outcome
  trackTrades('finished')
  const lineup = `/member/team/${encodeURIComponent(team.id)}/roster`
  const number = outcome.sale?.confirmation
  return { ...outcome, address: number ? `${lineup}/confirm/${encodeURIComponent(String(number))}` : lineup }
}

/** Returns the golfers' ids by place. For an empty place, returns the golfer whom the server has there. */
const golfersByPlace = (roster: TradeSlot[]) =>
  Object.fromEntries(
    roster.flatMap(({ id, player, originalId }) => {
      const golfer = player?.id ?? (originalId || undefined)
      return golfer === undefined ? [] : [[id, golfer]]
    }),
  )

/**
 * Describes a trade for the order: `"Alden Marsh" for "Rowan Pike"`, or `Pick up "Rowan Pike"` for an empty place.
 */
function wording({ original, player }: TradeSlot): string {
  const comes = `"${fullname(player?.name)}"`
  return original ? `"${fullname(original.name)}" for ${comes}` : `Pick up ${comes}`
}
