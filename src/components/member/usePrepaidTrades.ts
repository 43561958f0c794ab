import { computed, ref } from 'vue'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { list } from '@/app/readers'
import { ServiceError } from '@/app/request'
import { useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { buysTradePacks } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { tradesIn } from '@/components/payment/catalogue'
import { bucksPacks } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { useMember } from './useMember'

const log = logger('PrepaidTrades')

/** The smallest balance that buys trades. */
const CHEAPEST = bucksPacks[0]!.fantasybucks

/** Prepaid trades belong to the member, but an order needs a team that may buy them. */
export function useBuyingTeam() {
  const { team, teams } = useMember()

  /** Selects another team if the current one may not buy trades. */
  function chooseTeam(): void {
    if (buysTradePacks(team.value)) return
    const other = teams.value.find(buysTradePacks) ?? teams.value[0]
    if (other) useLoginService().setTeam(other.id)
  }

  return { team, chooseTeam }
}

/** How many prepaid trades the member has, and whether more are for sale. */
export function usePrepaidTrades() {
  const game = useGameService()
  const payment = usePaymentService()
  const { member } = useMember()
  const { team, chooseTeam } = useBuyingTeam()

  /** Trades bought in the phone's store that the game doesn't know yet. */
  const bought = computed(() => tradesIn(payment.getPending()))

  const isOnSale = ref(false)
  let newest = 0

  async function checkTrades(force = false): Promise<void> {
    chooseTeam()
    const question = ++newest
    const answer = await sells(force).catch((reason) => {
      log.warn('No trades for sale:', reason)
      // Without an answer nobody knows. The screen "Add Trades" then asks again.
      return reason instanceof ServiceError
    })
    if (question === newest) isOnSale.value = answer
  }

  async function sells(force: boolean): Promise<boolean> {
    const isOpen = game.isUpgrade() || useSettingsService().debug
    if (!isOpen || !buysTradePacks(team.value)) return false
    // Until payment has started, keep the last answer. An event tells when it has.
    if (!payment.isInitialized()) return isOnSale.value
    const hasBucks = () => (member.value?.fantasybucks ?? 0) >= CHEAPEST
    if (!payment.isAvailable()) return hasBucks()
    void payment.check(force)
    const { trades } = await game.getUpgradePackages(team.value!, force)
    return list(trades).length > 0 || hasBucks()
  }

  // A hidden screen must not select another team while the member makes trades for this one.
  const isInView = useInView()
  for (const event of ['event:payment', 'event:game', 'event:consumed', 'update:member'] as const) {
    listen(event, () => isInView() && void checkTrades())
  }

  return { bought, isOnSale, checkTrades }
}
