import { computed, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useGoUp } from '@/app/back'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { isActive, tradesFree, usesCertificates } from '@/components/login/access'
import { useMember } from '@/components/member/useMember'
import { tradesIn } from '@/components/payment/catalogue'
import { quantityOf, totals } from '@/components/payment/money'
import { bucksPacks, offersFor, showsBucks, type Offers } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice, Offer } from '@/components/payment/types'
import { saveTrades } from './saveTrades'
import { trackTrades } from './trackTrades'
import { purchaseTitle, usualMeans } from './tradeMeans'
import { isPending, type TradeSlot } from './tradeRoster'
import { useTradeService } from './TradeService'
import { useTradeGuard } from './useTradeGuard'
import { useTradeTeam } from './useTradeTeam'

const log = logger('TradePaymentCtrl')

const CHEAPEST = bucksPacks[0]!.fantasybucks

/** The last step of a trade: how it is paid for. */
export function TradePaymentCtrl() {
  const router = useRouter()
  const goUp = useGoUp()
  const settings = useSettingsService()
  const game = useGameService()
  const payment = usePaymentService()
  const trades = useTradeService()
  const { config, member, isReviewing } = useMember()
  const { teamId, team, lineup, lineupAddress, tradesAddress } = useTradeTeam()
  useTradeGuard('lose')

  let visible = false
  onScreen({ entering: () => (visible = true), leaving: () => (visible = false) })

  // ------------------------------------------------------------- what there is to pay with

  const pending = computed(() => (lineup.value?.roster ?? []).filter(isPending))
  const offers = shallowRef<Offers>()
  const ways = computed(() => payment.getAvailable())
  const isFreeTrading = ref(false)
  /** Sold by a store, and not yet recorded with the game. */
  const bought = ref(0)
  const prepaid = computed(() => (member.value?.trades ?? 0) + bought.value)
  const certificates = computed(() => Number(team.value?.tradecerts) || 0)
  const fantasybucks = computed(() => member.value?.fantasybucks ?? 0)

  const sells = computed(() => {
    const { packs = [], single } = offers.value ?? {}
    return ways.value.length > 0 && (packs.length > 0 || !!single)
  })
  const canPurchase = computed(() => {
    if (isReviewing.value) return prepaid.value < pending.value.length
    return sells.value || fantasybucks.value >= CHEAPEST
  })
  /** Off the iPhone, where Apple forbids it, the game's web site sells too. */
  const sellsElsewhere = computed(
    () =>
      settings.source !== 'iOS' &&
      !!offers.value &&
      !sells.value &&
      !canPurchase.value &&
      !isReviewing.value &&
      member.value?.fantasybucks !== undefined,
  )

  async function loadOffers(force = false): Promise<void> {
    if (!isActive(team.value) || !ways.value.length) {
      offers.value = offersFor('trades', {})
      return
    }
    try {
      offers.value = offersFor('trades', { trades: await game.getTradePackages(teamId, force) })
    } catch (reason) {
      log.warn('No trades for sale:', reason)
      offers.value ??= offersFor('trades', {})
      if (force && visible) $flash.error('Update failed. Check connection.')
    }
  }

  function countBought(): void {
    bought.value = tradesIn(payment.getPending())
    if (!isChosen.value) chooseUsual()
  }

  // ------------------------------------------------------------- the choice

  const choice = ref<Choice>({})
  const isChosen = computed(() => !!choice.value.means || !!choice.value.trades)

  function chooseUsual(): void {
    choice.value = {
      means: usualMeans({
        pending: pending.value.length,
        isFree: isFreeTrading.value || tradesFree(team.value),
        prepaid: prepaid.value,
        usesCertificates: usesCertificates(team.value),
        certificates: certificates.value,
      }),
    }
  }

  const choose = (means: Choice['means']) => void (choice.value = { means })
  const isPurchaseOpen = ref(false)

  function openPurchase(): void {
    isPurchaseOpen.value = true
    trackTrades('purchase')
  }

  function choosePurchase(offer: Offer, quantity?: number): void {
    choice.value = { trades: offer, quantity }
    isPurchaseOpen.value = false
  }

  // ------------------------------------------------------------- paying

  const isSaving = ref(false)
  const isSaved = ref(false)
  onScreen({ left: () => (isSaved.value = false) })

  /** Some stores sell single trades one by one: nobody pays for one when two wait. */
  function fallsShort(): boolean {
    const { trades: purchase } = choice.value
    if (!purchase || isFreeTrading.value || tradesFree(team.value)) return false
    const bought = (purchase.count ?? 0) * quantityOf(choice.value, purchase)
    return prepaid.value + bought < pending.value.length
  }

  async function pay(way?: string): Promise<void> {
    if (isSaving.value || !isChosen.value) return
    if (fallsShort()) return $flash.error('Not enough trades available')
    isSaving.value = true
    try {
      const saved = await saveTrades(choice.value, way)
      if (saved) {
        isSaved.value = visible
        choice.value = {}
        if (visible) await router.replace(saved)
        return
      }
      // What is paid already is there for the next try.
      countBought()
      const { trades: purchase } = choice.value
      if (purchase && prepaid.value >= pending.value.length && !!pending.value.length) chooseUsual()
    } finally {
      isSaving.value = false
    }
  }

  function cancelTrade({ id }: TradeSlot): void {
    $flash()
    trades.reset(id)
    if (!pending.value.length) goUp(lineupAddress)
  }

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({
    entering() {
      isFreeTrading.value = !!game.isFreeTrading()
      bought.value = tradesIn(payment.getPending())
      if (!choice.value.trades) chooseUsual()
      void loadOffers()
      // Opened directly there is nothing to pay for.
      if (!trades.countTrades()) void router.replace(tradesAddress)
    },
    shown: () => trackTrades('payment'),
  })
  listen('event:payment', () => {
    void loadOffers()
    countBought()
  })
  listen('event:consumed', countBought)
  watch(
    () => !config.isTrading,
    (isClosed) => {
      if (!isClosed) return
      isPurchaseOpen.value = false
      if (visible) $flash.error('Trading is closed.')
    },
  )

  return {
    pending,
    isSent: computed(() => isSaving.value || isSaved.value),
    tradesAddress,
    isReviewing,
    isFreeTrading,
    prepaid,
    hasCertificates: computed(() => usesCertificates(team.value)),
    certificates,
    fantasybucks,
    offers,
    ways,
    mostSingles: computed(() => payment.mostSingles(ways.value[0])),
    sells,
    canPurchase,
    sellsElsewhere,
    choice,
    choose,
    canPay: computed(() => isChosen.value && !!config.isTrading),
    isPurchaseOpen,
    openPurchase,
    choosePurchase,
    purchaseTitle: computed(() => purchaseTitle(choice.value)),
    hasBucks: computed(() => isReviewing.value || showsBucks(fantasybucks.value, sells.value)),
    totals: computed(() => totals(choice.value, ways.value[0])),
    pay,
    cancelTrade,
    sitePath: `${game.getDetails().url}/team/${encodeURIComponent(teamId)}/trades/`,
    doRefresh: () => loadOffers(true),
  }
}
