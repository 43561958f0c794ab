import { broadcast } from '@/app/events'
import { logger } from '@/app/logger'
import { isPresent } from '@/app/present'
import { isRecord, sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { tell } from '@/components/layout/popup'
import { tradesFree } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { sendLineup } from '@/components/payment/checkout/sendLineup'
import type { CheckoutRequest, Order, Outcome, Receipt, Sale } from '@/components/payment/types'
import { fullname } from '@/components/player/golferTexts'
import { useTeamService } from '@/components/team/TeamService'
import { checkTrades } from './checkTrades'
import { trackTrades } from './trackTrades'
import { isPending, settleTrades, type TradeSlot } from './tradeRoster'
import { useTradeService } from './TradeService'

const log = logger('TradeService')

interface Saved extends Outcome {
  /**
   * The address of the lineup with the confirmation. Missing if the trades weren't saved. The member has then already
   * seen a notice.
   */
  address?: string
  /** True if the lineup has changed so that it can't be saved as it is. The member should see it now. */
  isChanged?: boolean
}

/**
 * Pays for the pending trades as the member has chosen, and saves the lineup. Later changes to the lineup aren't
 * included. `renew` loads anew what `choice` depends on; the lineup and the golfers are loaded here.
 */
export async function saveTrades(
  choice: CheckoutRequest['choice'],
  store?: string,
  renew?: CheckoutRequest['renew'],
): Promise<Saved> {
  const trades = useTradeService()
  const login = useLoginService()
  const { team } = trades
  const roster = team.roster.map((slot) => ({ ...slot }))
  const isFree = () => useGameService().isFreeTrading() || tradesFree(team)
  let problems: string[] = []
  let lastChecked = 0

  /** Stops the order if the trades can't be saved any more, or if the lineup has the new golfers already. */
  async function check(): Promise<void> {
    problems = await checkTrades({ id: team.id, roster })
    lastChecked = Date.now()
    // `pay` shows no notice about this error. The member learns the reason after it.
    if (problems.length || !roster.some(isPending)) throw new Outdated()
  }

  async function deliver({ sale }: Receipt, { fields }: Order): Promise<Sale | undefined> {
    // The phone's store may have waited for the member.
    if (!isPresent(lastChecked)) {
      // Only the selected team's lineup can be loaded.
      if (!sameId(login.getSelectedTeam()?.id, team.id)) {
        throw new Error(`Another team was opened. "${team.name}" keeps its lineup, and you keep your trades.`)
      }
      await check()
    }
    const reply = await sendLineup(team.id, sale, golfersByPlace(roster), {
      howpay: isFree() ? 'free' : fields.howpay,
    })
    if (isRecord(reply.member)) login.updateMember(reply.member)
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
    renew: () => Promise.all([check(), renew?.()]),
    deliver,
  })
  const lineup = `/member/team/${encodeURIComponent(team.id)}/roster`
  if (problems.length) {
    // If there is a sale, the member may have just bought trades. They keep them.
    const payment = outcome.sale ? 'No trades were used.' : 'Nothing was charged.'
    void tell('Check Your Lineup', [...problems, payment].join('\n'))
    return { ...outcome, isChanged: true }
  }
  if (!outcome.done && !roster.some(isPending)) {
    // An earlier try was saved but its reply got lost, and with it the number of trades that the member has left.
    login.reload().catch((reason) => log.warn('Number of trades unknown:', reason))
    $flash.success('Your trades are saved.')
    return { done: true, address: lineup }
  }
  if (!outcome.done) {
    // If only the reply got lost, the lineup is saved.
    if (outcome.sale) useTeamService().setExpired(team)
    return outcome
  }
  trackTrades('finished')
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
