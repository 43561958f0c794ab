/*
 * Runs the sale of upgrades for the team named in the route. Loading fills terms, and the offers,
 * the status and the restrictions are computed from them together with the team. Choices go into
 * basket; pay hands them to the checkout along with renew, which loads the terms afresh and checks
 * them before the member is charged. After a completed order, the basket is emptied and the router
 * moves on to the confirmation. Payments, changes of the team and the opening of upgrades start a
 * new load.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { count, sameId } from '@/app/readers'
import { ServiceError, type Renewal } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import type { UpgradeOffer } from '@/components/game/gameRecord'
import { useGameService } from '@/components/game/GameService'
import { followsScoring, isRadaDuzedi, needsUpgradePackage } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { useMember } from '@/components/member/useMember'
import { useCheckoutService } from '@/components/payment/checkout/CheckoutService'
import { RESTRICTED } from '@/components/payment/offers/basketRules'
import { offersFor } from '@/components/payment/offers/offersFor'
import { useBasket, type Basket } from '@/components/payment/offers/useBasket'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import { startPayment } from '@/components/payment/stores/startPayment'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import { codesOf, isBarred } from '@/components/reg/residence'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

const log = logger('UpgradeTeamCtrl')

/** The screen that sells a better package, add-ons and trades for one team. */
export function UpgradeTeamCtrl() {
  const { teamId = '' } = usePlace().params
  const router = useRouter()
  const isInView = useInView()
  const game = useGameService()
  const login = useLoginService()
  const payment = usePaymentService()
  const { config, isReviewing } = useMember()

  // Looked up again whenever the member's record changes, so a new package or Benchsafe shows
  // without a reload. Undefined if the member doesn't have this team.
  const team = computed(() => login.getMember()?.teams?.find(({ id }) => sameId(id, teamId)))
  // Shallow: only a new object updates the screen, not a change inside the old one.
  const terms = shallowRef<UpgradeOffer>({})
  const loading = ref<'loading' | 'ready' | 'failed'>('loading')
  // Stays at loading until the ways to pay are known, even if the offers have already arrived or
  // failed.
  const status = computed(() => (payment.knowsWays() ? loading.value : 'loading'))
  const basket = ref<Basket>({ addons: [] })

  const offer = useBasket({
    basket: () => basket.value,
    offers() {
      const { package: packages, addon: addons, trades } = terms.value
      const offers = offersFor('upgrade', { packages, addons, trades })
      // Offer packages only to teams that lack something. The others have all that a package or the season pass
      // gives.
      return needsUpgradePackage(team.value) ? offers : { ...offers, packages: [] }
    },
    promoType: 'upgrade',
    // Checks the member's address. The place of the device is checked later, in renew.
    isBlocked: (pack) => isBarred(terms.value, login.getMember()?.address ?? {}, pack),
    team: () => team.value,
    isReviewer: () => isReviewing.value,
  })

  async function renewTerms(force: Renewal): Promise<void> {
    // Whether upgrades are open is known only once the game is loaded. If they are closed, empty
    // terms remove all offers.
    if (!game.isKnown()) await game.load()
    const isOpen = !!game.isUpgrade() || useSettingsService().debug
    terms.value = isOpen && team.value ? await game.getUpgradePackages(team.value, force) : {}
  }

  async function load(force = false): Promise<void> {
    // Only a failed screen goes back to loading. One that is ready keeps its offers visible during
    // a reload.
    if (loading.value === 'failed') loading.value = 'loading'
    try {
      await startPayment()
      await Promise.all([renewTerms(force), force && login.reload()])
      // Chooses a package the member already owns, but never replaces one that is chosen.
      if (offer.isCart && !offer.choice.package) offer.chooseOwned()
      void payment.check(force)
      loading.value = 'ready'
    } catch (reason) {
      log.warn('No upgrades:', reason)
      // A failed reload leaves a ready screen as it is. On the first load, only a ServiceError
      // leads to the message with another try.
      if (loading.value === 'loading') loading.value = reason instanceof ServiceError ? 'failed' : 'ready'
    }
  }

  // ------------------------------------------------------------- paying

  async function renew(): Promise<void> {
    // Read before the terms are renewed, since new terms may change the choice.
    const { package: pack } = offer.choice
    const [place] = await Promise.all([
      pack?.price ? useRegistrationService().findDevicePlace() : undefined,
      renewTerms('certain'),
      offer.renewPromo(),
    ])
    // Has to wait for both the place and the new terms. The error stops the order before payment.
    if (place && isBarred(terms.value, place, pack)) throw new Error(RESTRICTED)
  }

  async function pay(store?: string): Promise<void> {
    if (!offer.choice.package && needsUpgradePackage(team.value))
      return $flash.error('No upgrade option selected')
    const { done, sale } = await useCheckoutService().pay({
      kind: 'upgrade',
      team: team.value,
      choice: offer.order,
      renew,
      store,
      direct: !offer.isCart,
    })
    // An unfinished order keeps its basket, so the member can try again.
    if (!done) return
    basket.value = { addons: [] }
    track(`confirmation/${sale?.id}`)
    // The member may have gone elsewhere during a slow payment and must not be pulled away from
    // there.
    if (!isInView()) return
    const number = sale?.confirmation ? `/confirm/${encodeURIComponent(String(sale.confirmation))}` : ''
    await router.replace(`${home(!!game.isScoring() && !game.isTrading())}${number}`)
  }

  /** Call this after a tap on an offer. On screens without a cart, the tap buys the offer at once. */
  function buy(): void {
    // With a cart, a tap only chooses. A free offer is ordered without a way to pay.
    if (!offer.isCart) void pay(offer.totals.price ? offer.ways[0] : undefined)
  }

  // ------------------------------------------------------------- leaving the screen

  const home = (showsScores: boolean) =>
    team.value
      ? `/member/team/${encodeURIComponent(teamId)}/${showsScores ? 'boxscore' : 'roster'}`
      : '/member/teams'
  // The box score, if the team follows a scoring that runs without trading; otherwise the roster.
  // Teams with code S get the roster in either case.
  const back = computed(() =>
    home(followsScoring(team.value) && !config.isTrading && !!config.isScoring && team.value?.code !== 'S'),
  )

  function cancelUpgrade(): void {
    track('cancel')
    basket.value = { addons: [] }
    void router.replace(back.value)
  }

  function track(step = ''): void {
    const { url } = game.getDetails()
    const name = team.value?.name
    const location = `${url}/team/${team.value ? `${teamId}/` : ''}upgrade/${step}`
    // Without an address of the game there is nothing to report. For team 1602, a cancel is
    // counted under /team/1602/upgrade/cancel.
    if (url) useAnalyticsService().trackView({ location, title: name && `Upgrade ${name}` })
  }

  onScreen({
    entering() {
      // Selects this team, so that the screens after the purchase are about it.
      if (team.value) login.setTeam(teamId)
      void load()
    },
    shown: () => track(),
  })
  listen('event:payment', () => load())
  for (const event of ['app:online', 'event:game'] as const) {
    // These events only repeat a load that has failed.
    listen(event, () => void (loading.value === 'failed' && load()))
  }
  // Load the offers again if upgrades open or close, or if the team gets a new package or Benchsafe.
  watch([() => config.isUpgrade, () => team.value?.code, () => team.value?.protected], () => load())

  return {
    team,
    offer,
    status,
    buy,
    pay,
    back,
    cancelUpgrade,
    track,
    hasPromo: computed(
      () => offer.ways.length > 0 && (!!basket.value.promo || count(terms.value.promos) > 0),
    ),
    needsPackage: computed(() => needsUpgradePackage(team.value)),
    /** True if the app has nothing to sell for this team. The screen then names the web site and the phone number. */
    isElsewhere: computed(() => {
      // Until the offers are there, an empty list proves nothing.
      if (status.value !== 'ready') return false
      const { packages, addons, hasTrades } = offer
      return needsUpgradePackage(team.value) ? !packages.length : !addons.length && !hasTrades
    }),
    canPay: computed(() => {
      const { package: pack, addons = [], trades } = offer.choice
      // A team that needs a package can't buy add-ons or trades alone: a Starter team with just
      // trades chosen gets false.
      return !!pack || (!needsUpgradePackage(team.value) && (addons.length > 0 || !!trades))
    }),
    restricted: computed(() =>
      offer.packages.some((row) => isRadaDuzedi(row.offer))
        ? codesOf(terms.value.restricted as string[])
        : [],
    ),
    sitePath: computed(() => {
      const { url } = game.getDetails()
      return url ? `${url}/team/${encodeURIComponent(teamId)}/upgrade/` : '/scripts/upgrade.cgi'
    }),
    doRefresh: () => load(true),
  }
}
