import { computed, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { ServiceError, type Renewal } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { buysTradePacks } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useMember } from '@/components/member/useMember'
import { useBuyingTeam } from '@/components/member/usePrepaidTrades'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { amountDue } from '@/components/payment/offers/alreadyPaid'
import { findTrades, offersFor, showsBucks, type Offers } from '@/components/payment/offers/offersFor'
import { onLateApproval } from '@/components/payment/offers/onLateApproval'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { startPayment } from '@/components/payment/stores/startPayment'
import type { Choice, Offer } from '@/components/payment/types'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

const log = logger('PurchaseTradeCtrl')

/** "Add Trades" sells prepaid trades. They belong to the member, whichever team the order is for. */
export function PurchaseTradeCtrl() {
  const router = useRouter()
  const game = useGameService()
  const payment = usePaymentService()
  const checkout = useCheckoutService()
  const { config, member, isReviewing } = useMember()
  const { team, chooseTeam } = useBuyingTeam()

  // ------------------------------------------------------------- trades for sale

  const offers = shallowRef<Offers>()
  /** Ways to pay with money: the phone's store, or "Web" for a card. */
  const ways = computed(() => payment.getAvailable())
  const fantasybucks = computed(() => member.value?.fantasybucks ?? 0)
  const sells = computed(() => !!offers.value && (offers.value.packs.length > 0 || !!offers.value.single))

  /** True if the offers couldn't be loaded. This doesn't mean that no trades are sold here. */
  const hasFailed = ref(false)

  async function renewOffers(force: Renewal): Promise<void> {
    chooseTeam()
    if (!game.isKnown()) await game.load()
    const isOpen = !!game.isUpgrade() || useSettingsService().debug
    const sellsHere = isOpen && ways.value.length > 0 && buysTradePacks(team.value)
    const { trades } = sellsHere ? await game.getUpgradePackages(team.value!, force) : {}
    offers.value = offersFor('packs', { trades })
  }

  /** Loads the offers before a payment. If the selected team was given away, another one can order the trades. */
  const renew = () =>
    renewOffers('certain').catch(async () => {
      await useLoginService().renew()
      await renewOffers('certain')
    })

  async function load(force = false): Promise<void> {
    // While the phone's store is starting, don't say that no trades are sold here.
    if (!payment.knowsWays()) return
    hasFailed.value = false
    try {
      await startPayment()
      await Promise.all([renewOffers(force), force && useLoginService().reload()])
      void payment.check(force)
    } catch (reason) {
      log.warn('No trades for sale:', reason)
      hasFailed.value = !offers.value && reason instanceof ServiceError
      if (hasFailed.value) return
      offers.value ??= offersFor('packs', {})
    }
  }

  // ------------------------------------------------------------- the choice

  /** Holds only the offer's id, so that the screen always shows the current price. */
  const chosen = ref<{ id: string; quantity?: number }>()
  const choice = computed<Choice>(() => {
    if (!chosen.value) return {}
    const { id, quantity } = chosen.value
    return { trades: findTrades(offers.value, id), quantity }
  })

  onLateApproval((sku) => {
    if (sku === choice.value.trades?.sku) chosen.value = undefined
  })

  /** Chooses a pack of trades. If there is no cart to pay from, this tap also buys it. */
  async function choose({ id, price }: Offer, quantity?: number): Promise<void> {
    if (checkout.busy) return
    chosen.value = { id, quantity }
    if (!offers.value?.isCart) await pay(price ? ways.value[0] : undefined, true)
  }

  async function pay(store?: string, direct = false): Promise<void> {
    const { done, sale } = await checkout.pay({
      kind: 'packs',
      team: team.value,
      choice: () => choice.value,
      renew,
      store,
      direct,
    })
    if (!done) return
    chosen.value = undefined
    track(`confirmation/${sale?.id}`)
    if (sale?.confirmation && isInView()) {
      await router.replace(`/member/purchase/confirm/${encodeURIComponent(String(sale.confirmation))}`)
    }
  }

  // ------------------------------------------------------------- each time the screen is entered

  function track(step = ''): void {
    const { url } = game.getDetails()
    const { id, name } = team.value ?? {}
    const location = `${url}/team/${id ? `${id}/` : ''}upgrade/${step}`
    if (url) useAnalyticsService().trackView({ location, title: `Upgrade ${name ?? 'Team'}` })
  }

  const isInView = useInView()
  onScreen({ entering: () => void load(), shown: () => track() })
  // `load()` selects a team, so call it only in view.
  const reload = () => void (isInView() && load())
  listen('event:payment', reload)
  for (const event of ['app:online', 'event:game'] as const) listen(event, () => hasFailed.value && reload())
  watch([() => config.isUpgrade, payment.knowsWays], reload)

  return {
    team,
    offers,
    hasFailed,
    choice,
    ways,
    mostSingles: computed(() => payment.mostSingles(ways.value[0])),
    fantasybucks,
    hasBucks: computed(
      () => !!team.value && (isReviewing.value || showsBucks(fantasybucks.value, sells.value)),
    ),
    sells: computed(() => sells.value && !isReviewing.value),
    totals: computed(() => amountDue(choice.value)),
    choose,
    pay,
    sitePath: computed(
      () => `${game.getDetails().url}/team/${encodeURIComponent(team.value?.id ?? '')}/upgrade/`,
    ),
    track,
    doRefresh: () => load(true),
  }
}
