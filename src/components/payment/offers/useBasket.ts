import { computed, reactive } from 'vue'
import { sameId } from '@/app/readers'
import {
  buysTradePacks,
  isAlternative,
  isBasic,
  isDisabled,
  isStarter,
  tradesFree,
} from '@/components/login/access'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { priced, totals } from '@/components/payment/money'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice, Offer, Promo } from '@/components/payment/types'
import { isHidden, obstacle, type Buyer } from './basketRules'
import { bucksPacks, showsBucks, type Offers } from './offersFor'
import { onLateApproval } from './onLateApproval'
import { useRegistrationPromoService } from './RegistrationPromoService'

/** Ids of what the member has tapped. They stay valid while offers come, go and change their prices. */
export interface Basket {
  package?: string
  addons: string[]
  /** Id of a pack, or "none" if the member wants no trades. */
  trades?: string
  promo?: Promo
}

interface Options {
  /** Where the choice is kept. */
  basket(): Basket
  offers(): Offers
  promoType: 'registration' | 'upgrade'
  isBlocked: Buyer['isBlocked']
  basic?(): Buyer['basic']
  /** The team that is upgraded; a new one doesn't exist yet. */
  team?(): Team | undefined
  /** Whether to offer nothing for money. By default that applies to the account of an app store's reviewer. */
  isReviewer?(): boolean
}

/**
 * A member's choice of package, add-ons and trades. Totals and orders hold only what the screen shows and the member
 * can have.
 *
 * Without a cart (`isCart`) a tap buys at once: the choice is then what was tapped last, and nothing else.
 */
export function useBasket(options: Options) {
  const login = useLoginService()
  const payment = usePaymentService()
  const book = useOrderBook()
  const team = () => options.team?.()
  const basket = computed(options.basket)
  const offers = computed(options.offers)
  const ways = computed(() => payment.getAvailable())

  const buyer = computed<Buyer>(() => {
    const member = login.getMember()
    return {
      isMember: !!member?.id,
      fantasybucks: member?.fantasybucks ?? 0,
      canPay: ways.value.length > 0,
      isReviewer: (options.isReviewer?.() ?? login.isReviewer()) && offers.value.isCart,
      isBlocked: options.isBlocked,
      basic: options.basic?.(),
    }
  })

  const priceOf = (offer: Offer, promo = basket.value.promo) => priced(offer, promo, ways.value[0])

  const packages = computed(() =>
    offers.value.packages
      .filter((offer) => !isHidden(offer, buyer.value))
      .sort((a, b) => a.price - b.price)
      .map((offer) => ({ offer, reason: obstacle(offer, buyer.value) })),
  )
  const chosen = computed(
    () => packages.value.find(({ offer, reason }) => !reason && offer.id === basket.value.package)?.offer,
  )

  /** Has the access code that the team will have: that of the chosen package, or its own. */
  const coded = computed(() => chosen.value ?? team())

  const addons = computed(() => {
    const { canPay, isReviewer } = buyer.value
    // One tap can't buy an add-on for a team that needs a package with it.
    const isOffered = offers.value.isCart || buysTradePacks(team())
    if (!canPay || isReviewer || !isOffered) return []
    // The list of offers may be older than the team's Benchsafe.
    const isProtectable = !isAlternative(coded.value) && !isDisabled(coded.value) && !team()?.protected
    return offers.value.addons.filter((offer) => isProtectable || !isBenchsafe(offer))
  })

  const packs = computed(() => (buyer.value.isReviewer ? [] : offers.value.packs))
  const forBucks = computed(() => (showsBucks(buyer.value.fantasybucks, true) ? bucksPacks : []))
  const hasTrades = computed(() => {
    const { canPay, isReviewer, fantasybucks } = buyer.value
    const isOffered = offers.value.isCart && offers.value.packs.length > 0 && canPay
    return (
      isOffered && !tradesFree(coded.value) && (!isReviewer || fantasybucks >= bucksPacks[0]!.fantasybucks)
    )
  })

  const choice = computed<Choice>(() => ({
    package: chosen.value,
    addons: addons.value.filter(({ id }) => basket.value.addons.includes(id)),
    trades: hasTrades.value
      ? [...packs.value, ...forBucks.value].find(({ id }) => id === basket.value.trades)
      : undefined,
    // Don't use up a code that no longer changes the price.
    promo: chosen.value && priceOf(chosen.value) !== chosen.value ? basket.value.promo : undefined,
  }))

  onLateApproval((sku) => {
    if (sku === choice.value.trades?.sku) delete basket.value.trades
  })

  /** Without a cart nothing can be chosen while an order is running. */
  const isBuying = computed(() => !offers.value.isCart && book.busy)

  /** Returns false if the member can't have this package. */
  function choosePackage(id: string): boolean {
    const found = packages.value.find(({ offer, reason }) => !reason && sameId(offer.id, id))
    if (!found || isBuying.value) return false
    basket.value.package = found.offer.id
    if (!offers.value.isCart) basket.value.addons = []
    // Few such teams want Benchsafe. The member can add it again.
    if (isBasic(found.offer) || isStarter(found.offer)) {
      const benchsafe = offers.value.addons.filter(isBenchsafe).map(({ id }) => id)
      basket.value.addons = basket.value.addons.filter((id) => !benchsafe.includes(id))
    }
    return true
  }

  /**
   * Chooses the code's package. Returns false if the code changes no price here: the package isn't on offer, or the
   * phone's store charges its own price.
   */
  function takePromo(promo: Promo): boolean {
    const found = packages.value.find(({ offer }) => priceOf(offer, promo) !== offer)
    if (!found || !choosePackage(found.offer.id)) return false
    basket.value.promo = promo
    return true
  }

  /** Call this after a refused order: a code that was withdrawn meanwhile would stop every further order. */
  async function checkPromo(): Promise<void> {
    const { promo } = basket.value
    if (!promo) return
    try {
      await useRegistrationPromoService().verify(promo.code, options.promoType, true)
    } catch {
      delete basket.value.promo
    }
  }

  /** The member has paid for it in a store, and the game doesn't know yet. An order won't charge it again. */
  const isPaid = ({ sku }: Offer) => payment.hasPurchased(sku, team()?.id)

  /** Chooses what the member has paid for already: a season pass, or a package from a store. */
  function chooseOwned(): void {
    const owned = packages.value.find(({ offer }) => offer.id === 'seasonpass' || isPaid(offer))
    if (owned) choosePackage(owned.offer.id)
  }

  /** Adds it, or removes it from a cart. Returns false while an order is running. */
  function chooseAddon(id: string): boolean {
    if (isBuying.value) return false
    const { addons } = basket.value
    if (!offers.value.isCart) Object.assign(basket.value, { package: undefined, addons: [id] })
    else basket.value.addons = addons.includes(id) ? addons.filter((one) => one !== id) : [...addons, id]
    return true
  }

  return reactive({
    basket,
    promoType: options.promoType,
    ways,
    isCart: computed(() => offers.value.isCart),
    isReviewer: computed(() => buyer.value.isReviewer),
    isBuying,
    isPaid,
    packages,
    addons,
    hasTrades,
    packs,
    forBucks,
    fantasybucks: computed(() => buyer.value.fantasybucks),
    choice,
    choosePackage,
    chooseOwned,
    takePromo,
    checkPromo,
    chooseAddon,
    chooseTrades: (id: string) => void (basket.value.trades = id),
    /** The sum for the way to pay that this device has. */
    totals: computed(() => totals(choice.value, ways.value[0])),
    priceOf,
  })
}

export type BasketOffer = ReturnType<typeof useBasket>

export const isBenchsafe = ({ name }: Offer) => name === 'Benchsafe'
