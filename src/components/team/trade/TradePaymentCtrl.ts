import { computed, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useGoUp } from '@/app/back'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { ServiceError, type Renewal } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { isActive, tradesFree, usesCertificates } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useMember } from '@/components/member/useMember'
import { tradesIn } from '@/components/payment/catalogue'
import { amountDue, tradesTitle } from '@/components/payment/offers/alreadyPaid'
import { bucksPacks, offersFor, showsBucks, type Offers } from '@/components/payment/offers/offersFor'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { startPayment } from '@/components/payment/stores/startPayment'
import type { Offer } from '@/components/payment/types'
import { saveTrades } from './saveTrades'
import { trackTrades } from './trackTrades'
import { isPending, type TradeSlot } from './tradeRoster'
import { useTradeService } from './TradeService'
import { usePaymentChoice } from './usePaymentChoice'
import { useTradeGuard } from './useTradeGuard'
import { useTradeTeam } from './useTradeTeam'

const log = logger('TradePaymentCtrl')

const CHEAPEST_BUCKS_PACK = bucksPacks[0]!.fantasybucks

/** The last step of a trade: the member chooses how to pay for the pending trades, and saves them. */
export function TradePaymentCtrl() {
  const router = useRouter()
  const goUp = useGoUp()
  const settings = useSettingsService()
  const game = useGameService()
  const login = useLoginService()
  const payment = usePaymentService()
  const trades = useTradeService()
  const { config, member, isReviewing } = useMember()
  const { teamId, team, lineup, lineupAddress, tradesAddress } = useTradeTeam()
  useTradeGuard('lose')

  const isInView = useInView()

  // ------------------------------------------------------------- what the member can pay with

  const pending = computed(() => (lineup.value?.roster ?? []).filter(isPending))
  const isFreeTrading = computed(() => !!config.isTrading && !!game.isFreeTrading())
  const isFree = computed(() => isFreeTrading.value || tradesFree(team.value))
  /**
   * The trades that the member has already paid for. Some may come from a phone's store and not be recorded by the
   * game yet.
   */
  const prepaid = computed(() => (member.value?.trades ?? 0) + tradesIn(payment.getPending()))
  const hasCertificates = computed(() => usesCertificates(team.value))
  const certificates = computed(() => Number(team.value?.tradecerts) || 0)
  const fantasybucks = computed(() => member.value?.fantasybucks ?? 0)

  // ------------------------------------------------------------- trades for sale

  const offers = shallowRef<Offers>()
  /** How the member can pay with money: in the phone's store, or by card ("Web"). */
  const ways = computed(() => payment.getAvailable())
  const sells = computed(() => {
    const { packs = [], single } = offers.value ?? {}
    return ways.value.length > 0 && (packs.length > 0 || !!single)
  })
  const canPurchase = computed(() => {
    if (isReviewing.value) return prepaid.value < pending.value.length
    return sells.value || fantasybucks.value >= CHEAPEST_BUCKS_PACK
  })
  /**
   * True if the screen should say that trades are sold on the game's web site. Apple doesn't allow this on an iPhone.
   */
  const sellsElsewhere = computed(
    () =>
      settings.source !== 'iOS' &&
      !!offers.value &&
      !sells.value &&
      !canPurchase.value &&
      !isReviewing.value &&
      member.value?.fantasybucks !== undefined,
  )

  /** True if the offers couldn't be loaded. This doesn't mean that no trades are sold here. */
  const hasFailed = ref(false)

  async function renewOffers(force: Renewal): Promise<void> {
    const isSold = isActive(team.value) && ways.value.length > 0
    const trades = isSold ? await game.getTradePackages(teamId, force) : undefined
    offers.value = offersFor('trades', { trades })
  }

  async function loadOffers(force = false): Promise<void> {
    hasFailed.value = false
    try {
      await startPayment()
      // The member may have bought or used prepaid trades on another device.
      await Promise.all([renewOffers(force), force && login.reload()])
    } catch (reason) {
      log.warn('No trades for sale:', reason)
      hasFailed.value = !offers.value && reason instanceof ServiceError
      if (hasFailed.value) return
      offers.value ??= offersFor('trades', {})
    }
  }
  listen('event:payment', () => void loadOffers())
  listen('app:online', () => void (offers.value || loadOffers()))

  // ------------------------------------------------------------- the member's choice

  const isSaving = ref(false)
  /** True after the trades were saved, until the next screen is shown. */
  const isSaved = ref(false)

  const { choice, choose, chooseTrades, order } = usePaymentChoice(offers, () => ({
    pending: pending.value.length,
    isFree: isFree.value,
    prepaid: prepaid.value,
    certificates: hasCertificates.value ? certificates.value : 0,
  }))
  const isChosen = computed(() => !!choice.value.means || !!choice.value.trades)

  /** True while the window with the trades for sale is open. */
  const isPurchaseOpen = ref(false)

  function openPurchase(): void {
    isPurchaseOpen.value = true
    trackTrades('purchase')
  }

  function choosePurchase({ id }: Offer, quantity?: number): void {
    chooseTrades(id, quantity)
    isPurchaseOpen.value = false
  }

  // ------------------------------------------------------------- paying

  async function pay(way?: string): Promise<void> {
    if (isSaving.value || !isChosen.value) return
    isSaving.value = true
    try {
      const renew = async () => choice.value.trades && renewOffers('certain')
      const { address, isChanged } = await saveTrades(order, way, renew)
      if (isChanged && isInView()) goUp(pending.value.length ? tradesAddress : lineupAddress)
      if (!address) return
      isSaved.value = isInView()
      if (isInView()) await router.replace(address)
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
      if (isFree.value) choose('free')
      void loadOffers()
      // The member has opened this address directly, so no trades are pending. Go back to the lineup.
      if (!trades.countTrades()) void router.replace(tradesAddress)
    },
    shown: () => trackTrades('payment'),
    left: () => (isSaved.value = false),
  })
  watch(
    () => !config.isTrading,
    (isClosed) => {
      if (!isClosed) return void (isInView() && $flash.clear())
      isPurchaseOpen.value = false
      if (isInView()) $flash.error('Trading is closed.')
    },
  )

  return {
    pending,
    isSent: computed(() => isSaving.value || isSaved.value),
    tradesAddress,
    isReviewing,
    isFreeTrading,
    prepaid,
    hasCertificates,
    certificates,
    fantasybucks,
    offers,
    hasFailed,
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
    purchaseTitle: computed(() => {
      const { trades, quantity } = choice.value
      return trades ? tradesTitle(trades, quantity) : 'Add trades'
    }),
    hasBucks: computed(() => isReviewing.value || showsBucks(fantasybucks.value, sells.value)),
    totals: computed(() => amountDue(choice.value)),
    pay,
    cancelTrade,
    sitePath: `${game.getDetails().url}/team/${encodeURIComponent(teamId)}/trades/`,
    doRefresh: () => loadOffers(true),
  }
}
