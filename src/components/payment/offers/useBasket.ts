import { computed, reactive } from 'vue'
import { sameId } from '@/app/readers'
import { isAlternative, isBasic, isDisabled, isStarter, tradesFree } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { priced, totals } from '@/components/payment/money'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice, Offer, Promo } from '@/components/payment/types'
import { isHidden, obstacle, type Buyer } from './basketRules'
import { bucksPacks, showsBucks, type Offers } from './offersFor'
import { useRegistrationPromoService } from './RegistrationPromoService'

/** What has been tapped, by ids: it holds while offers come, go and change their prices. */
export interface Basket {
  package?: string
  addons: string[]
  /** Id of a pack; "none" after a no. */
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
  /** The team's own code, where it has one already. */
  code?(): string | undefined
}

/**
 * A member's choice of package, add-ons and trades. Only what shows and can be had counts: neither a total nor an
 * order holds anything else.
 */
export function useBasket(options: Options) {
  const login = useLoginService()
  const payment = usePaymentService()
  const basket = computed(options.basket)
  const offers = computed(options.offers)
  const ways = computed(() => payment.getAvailable())

  const buyer = computed<Buyer>(() => {
    const member = login.getMember()
    return {
      isMember: !!member?.id,
      fantasybucks: member?.fantasybucks ?? 0,
      canPay: ways.value.length > 0,
      isReviewer: login.isReviewer() && offers.value.isCart,
      isBlocked: options.isBlocked,
      basic: options.basic?.(),
    }
  })

  const packages = computed(() =>
    offers.value.packages
      .filter((offer) => !isHidden(offer, buyer.value))
      .sort((a, b) => a.price - b.price)
      .map((offer) => ({ offer, reason: obstacle(offer, buyer.value) })),
  )
  const chosen = computed(
    () => packages.value.find(({ offer, reason }) => !reason && offer.id === basket.value.package)?.offer,
  )

  /** What a package lets its team do; before one is chosen, what the team has. */
  const code = computed(() => chosen.value ?? { code: options.code?.() })

  const addons = computed(() => {
    const { canPay, isReviewer } = buyer.value
    if (!canPay || isReviewer || (!offers.value.isCart && !options.code)) return []
    const isProtectable = !isAlternative(code.value) && !isDisabled(code.value)
    return offers.value.addons.filter((offer) => isProtectable || !isBenchsafe(offer))
  })

  const packs = computed(() => (buyer.value.isReviewer ? [] : offers.value.packs))
  const forBucks = computed(() => (showsBucks(buyer.value.fantasybucks, true) ? bucksPacks : []))
  const hasTrades = computed(() => {
    const { canPay, isReviewer, fantasybucks } = buyer.value
    const isOffered = offers.value.isCart && offers.value.packs.length > 0 && canPay
    return (
      isOffered && !tradesFree(code.value) && (!isReviewer || fantasybucks >= bucksPacks[0]!.fantasybucks)
    )
  })

  const choice = computed<Choice>(() => ({
    package: chosen.value,
    addons: addons.value.filter(({ id }) => basket.value.addons.includes(id)),
    trades: hasTrades.value
      ? [...packs.value, ...forBucks.value].find(({ id }) => id === basket.value.trades)
      : undefined,
    promo: basket.value.promo,
  }))

  /** False for one that isn't to be had. */
  function choosePackage(id: string): boolean {
    const found = packages.value.find(({ offer, reason }) => !reason && sameId(offer.id, id))
    if (!found) return false
    basket.value.package = found.offer.id
    // Not for such teams as a rule; who wants it all the same adds it again.
    if (isBasic(found.offer) || isStarter(found.offer)) {
      const benchsafe = offers.value.addons.filter(isBenchsafe).map(({ id }) => id)
      basket.value.addons = basket.value.addons.filter((id) => !benchsafe.includes(id))
    }
    return true
  }

  /** A code chooses the package that it prices; false when that isn't to be had. */
  function takePromo(promo: Promo): boolean {
    basket.value.promo = promo
    return choosePackage(promo.pkgid)
  }

  /** After a refusal: the code may have been withdrawn since it was checked, and would stop every order. */
  async function checkPromo(): Promise<void> {
    const { promo } = basket.value
    if (!promo) return
    try {
      await useRegistrationPromoService().verify(promo.code, options.promoType, true)
    } catch {
      delete basket.value.promo
    }
  }

  /** What the member has already: a season pass, or a package that a store has sold. */
  function chooseOwned(): void {
    const owned = packages.value.find(
      ({ offer }) => offer.id === 'seasonpass' || payment.hasPurchased(offer.sku),
    )
    if (owned) choosePackage(owned.offer.id)
  }

  function chooseAddon(id: string): void {
    const { addons } = basket.value
    basket.value.addons = addons.includes(id) ? addons.filter((one) => one !== id) : [...addons, id]
  }

  return reactive({
    basket,
    promoType: options.promoType,
    ways,
    isCart: computed(() => offers.value.isCart),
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
    /** What the whole choice costs, in the way in which it would be paid. */
    totals: computed(() => totals(choice.value, ways.value[0])),
    priceOf: (offer: Offer) => priced(offer, basket.value.promo, ways.value[0]),
  })
}

export type BasketOffer = ReturnType<typeof useBasket>

export const isBenchsafe = ({ name }: Offer) => name === 'Benchsafe'
