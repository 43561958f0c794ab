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
import { priced } from '@/components/payment/money'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice, Offer, Promo } from '@/components/payment/types'
import { amountDue } from './alreadyPaid'
import { isBarred, isHidden, obstacle, RESTRICTED, type Buyer } from './basketRules'
import { bucksPacks, showsBucks, type Offers } from './offersFor'
import { onLateApproval } from './onLateApproval'
import { INVALID_CODE, useRegistrationPromoService } from './RegistrationPromoService'

/** What the member has tapped. Only ids are kept, so that the current prices are always used. */
export interface Basket {
  package?: string
  addons: string[]
  /** Id of the pack of trades. "none" means that the member doesn't want any trades. */
  trades?: string
  promo?: Promo
}

interface Options {
  /** Returns the object that stores what the member has tapped. */
  basket(): Basket
  offers(): Offers
  promoType: 'registration' | 'upgrade'
  isBlocked: Buyer['isBlocked']
  basic?(): Buyer['basic']
  /** The team that the member upgrades. Missing if they sign up a new one. */
  team?(): Team | undefined
  /**
   * True to offer nothing that costs money. By default, this is so for people who review the app for an app store.
   */
  isReviewer?(): boolean
}

/**
 * What a member has chosen to buy: a package, add-ons and trades. The total and the order contain only entries that
 * the screen shows and that the member can buy.
 *
 * If there is no cart (`isCart` is false), a tap buys at once. The choice then contains only the last tapped entry.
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

  /**
   * True if the member has paid for this offer in a phone's store, but the game hasn't recorded it yet. They won't
   * pay again.
   */
  const isPaid = ({ sku }: Offer) => !!payment.findPurchase(sku, team()?.id)

  /** A promo code counts only for a package that isn't paid for yet. Otherwise the payment would be lost. */
  const priceOf = (offer: Offer, promo = basket.value.promo) =>
    isPaid(offer) ? offer : priced(offer, promo, ways.value[0])

  const packages = computed(() =>
    offers.value.packages
      .filter((offer) => !isHidden(offer, buyer.value))
      .sort((a, b) => a.price - b.price)
      .map((offer) => ({ offer, reason: obstacle(offer, buyer.value) })),
  )
  const chosen = computed(
    () => packages.value.find(({ offer, reason }) => !reason && offer.id === basket.value.package)?.offer,
  )

  /**
   * The access code that the team will have decides about add-ons and trades. It comes from the chosen package, or
   * else from the team.
   */
  const coded = computed(() => chosen.value ?? team())

  const addons = computed(() => {
    const { canPay, isReviewer } = buyer.value
    // On screens without a cart, a tap buys one thing only. Teams that need a new package first can't buy add-ons
    // there.
    const isOffered = offers.value.isCart || buysTradePacks(team())
    if (!canPay || isReviewer || !isOffered) return []
    // The team may have got Benchsafe after the offers were loaded, so check the team itself.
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
    // Send the promo code only if it lowers the price. Otherwise the member would waste it.
    promo: chosen.value && priceOf(chosen.value) !== chosen.value ? basket.value.promo : undefined,
  }))

  onLateApproval((sku) => {
    if (sku === choice.value.trades?.sku) delete basket.value.trades
  })

  /** True while an order is running on a screen without a cart. Nothing else can be chosen meanwhile. */
  const isBuying = computed(() => !offers.value.isCart && book.busy)

  /** Chooses a package. Returns false if the member can't buy it. */
  function choosePackage(id: string): boolean {
    const found = packages.value.find(({ offer, reason }) => !reason && sameId(offer.id, id))
    if (!found || isBuying.value) return false
    basket.value.package = found.offer.id
    if (!offers.value.isCart) basket.value.addons = []
    // Few members want Benchsafe for a Basic or Starter team, so remove it. They can add it again.
    if (isBasic(found.offer) || isStarter(found.offer)) {
      const benchsafe = offers.value.addons.filter(isBenchsafe).map(({ id }) => id)
      basket.value.addons = basket.value.addons.filter((id) => !benchsafe.includes(id))
    }
    return true
  }

  /**
   * Chooses the package of a promo code. Returns false if the code doesn't lower the price here: either the package
   * isn't on sale, or the phone's store has fixed prices.
   */
  function takePromo(promo: Promo): boolean {
    const found = packages.value.find(({ offer }) => priceOf(offer, promo) !== offer)
    if (!found || !choosePackage(found.offer.id)) return false
    basket.value.promo = promo
    return true
  }

  /** Asks the game again about the promo code, before the member pays. Throws if the code has expired. */
  async function renewPromo(): Promise<void> {
    const { promo } = choice.value
    if (!promo) return
    const { verify } = useRegistrationPromoService()
    basket.value.promo = await verify(promo.code, options.promoType, 'certain').catch((reason) => {
      if (!(reason instanceof Error) || reason.message !== INVALID_CODE) throw reason
      delete basket.value.promo
      throw new Error('Your promo code is no longer valid.')
    })
  }

  /** Returns the choice for an order. Throws the reason if the member can't buy the package that they have chosen. */
  function order(): Choice {
    const wanted = offers.value.packages.find(({ id }) => id === basket.value.package)
    const reason = wanted && (isBarred(wanted, buyer.value) ? RESTRICTED : obstacle(wanted, buyer.value))
    if (reason) throw new Error(reason.replace(/[()]/g, ''))
    return choice.value
  }

  /** Chooses something that the member has already paid for: a season pass, or a package from a phone's store. */
  function chooseOwned(): void {
    const owned = packages.value.find(({ offer }) => offer.id === 'seasonpass' || isPaid(offer))
    if (owned) choosePackage(owned.offer.id)
  }

  /** Adds an add-on to the cart, or removes it. Returns false while an order is running. */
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
    renewPromo,
    order,
    chooseAddon,
    chooseTrades: (id: string) => void (basket.value.trades = id),
    /** The amount to pay on this device. */
    totals: computed(() => amountDue(choice.value, team()?.id)),
    priceOf,
  })
}

export type BasketOffer = ReturnType<typeof useBasket>

export const isBenchsafe = ({ name }: Offer) => name === 'Benchsafe'
