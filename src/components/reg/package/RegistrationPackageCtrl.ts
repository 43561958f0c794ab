import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { count, sameId } from '@/app/readers'
import { prefetch } from '@/app/router'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useGameService, type PackageRecord } from '@/components/game/GameService'
import { isBasic, isRadaDuzedi } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { teamLimits } from '@/components/login/teamLimits'
import { offersFor } from '@/components/payment/offers/offersFor'
import { useBasket } from '@/components/payment/offers/useBasket'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import type { Choice, Sale } from '@/components/payment/types'
import { lockGolfers } from '@/components/player/pages/lockGolfers'
import { renewGolfers } from '@/components/player/pages/renewGolfers'
import { useRegistrationFormService } from '@/components/reg/RegistrationFormService'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import { codesOf } from '@/components/reg/residence'
import { showNewTeam } from '@/components/reg/showNewTeam'
import { noticeAddress, signUpAddress } from '@/components/reg/steps'
import { trackSignUp } from '@/components/reg/trackSignUp'
import { useSignUp } from '@/components/reg/useSignUp'
import { checkLineup } from '@/components/team/trade/tradeRoster'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** The last step of a sign-up. The member chooses a package, add-ons and trades, and pays. */
export function RegistrationPackageCtrl() {
  const { address } = usePlace()
  const router = useRouter()
  const game = useGameService()
  const login = useLoginService()
  const registration = useRegistrationService()
  const { form, hasPicks, readCalendar, hasLatePicks } = useSignUp()

  const terms = computed(() => game.getDetails().registration ?? {})
  const home = () => (login.isLoggedIn() ? login.getMember()?.address : form)
  const title = () => `${game.getDetails().name} Registration`

  const offer = useBasket({
    basket: () => form.basket ?? { addons: [] },
    offers: () => offersFor('team', terms.value),
    promoType: 'registration',
    isBlocked: (pack) => registration.isBlocked(pack, home()),
    basic: () => ({
      limit: teamLimits(game.getDetails().options).basic,
      teams: login.getMember()?.teams?.filter(isBasic).length ?? 0,
    }),
  })

  function begin(): void {
    form.basket ??= { addons: [] }
    if (offer.isCart && !offer.choice.package) offer.chooseOwned()
  }
  begin()

  onScreen({
    entering: begin,
    shown() {
      trackSignUp('package', title())
      // Load the code of the lineup screen in advance, because it opens after the payment.
      prefetch('member', 'member.team', 'member.team.roster')
      if (isBarred()) void turnAway()
    },
  })

  async function turnAway(): Promise<void> {
    const isMember = login.isLoggedIn()
    await router.replace(noticeAddress('restricted', isMember))
    // Empty the form, or the member would be asked whether to lose it. Visitors may have typed a wrong address.
    if (isMember) useRegistrationFormService().reset()
  }

  /** True if the member can't buy any package, because they live in the wrong state or country. */
  function isBarred(): boolean {
    const isListed = ({ id }: PackageRecord) => offer.packages.some((row) => sameId(row.offer.id, id))
    const others = terms.value.packages?.filter((pack) => !isListed(pack)) ?? []
    const canChoose = offer.packages.some(({ reason }) => !reason)
    return !canChoose && others.length > 0 && others.every((pack) => registration.isBlocked(pack, home()))
  }

  const findProblems = () => checkLineup({ roster: form.roster ?? [] }).errors

  /** Returns what the member has chosen. Throws if the game would refuse the lineup after the payment. */
  function order(): Choice {
    if (hasLatePicks()) throw new Error('Lineup selection has ended.')
    const problems = findProblems()
    if (problems.length) throw new Error(problems.join('\n'))
    return offer.order()
  }

  async function renew(): Promise<void> {
    const golfers = form.roster?.flatMap(({ player }) => player ?? []) ?? []
    const [costs] = await Promise.all([
      renewGolfers(golfers),
      lockGolfers(golfers, 'certain'),
      offer.renewPromo(),
    ])
    // The lineup opens next, and shows only what is wrong with it now. Tell the member what has changed.
    if (findProblems().length) for (const cost of costs) $flash.keep('info', cost)
  }

  async function pay(way?: string): Promise<void> {
    const wasVisitor = !login.isLoggedIn()
    const request = { choice: order, renew, store: way, direct: !offer.isCart }
    const { done, sale } = await registration.register(form, request)
    if (wasVisitor && login.isLoggedIn()) {
      useAnalyticsService().trackEvent('sign_up', { method: useSettingsService().appname })
    }
    if (done && sale) return welcome(sale)
    // The game has opened the visitor's account but refused the team, so they are signed in now. Continue on the
    // members' address of this screen.
    if (login.isLoggedIn() && address === '/reg/package') await router.replace('/member/reg/package')
    // Maybe sign-ups have closed, or a golfer has started to play. Then another step opens.
    readCalendar()
    void game.load().catch(() => undefined)
  }

  async function welcome({ id, teamid, confirmation }: Sale): Promise<void> {
    trackSignUp(`confirmation/${id}`, `${game.getDetails().name} Confirmation`)
    await showNewTeam(router, String(teamid), confirmation)
  }

  const paidTeam = computed(() => useOrderBook().paidTeam)

  return {
    offer,
    /** True if the member has paid, but the game has refused the team's name. They only need another name. */
    isPaid: computed(() => !!paidTeam.value),
    teamName: computed(() => form.teamname),
    /** True if the member has entered another name since. */
    hasNewName: computed(() => !paidTeam.value?.isNameRefused || paidTeam.value.teamname !== form.teamname),
    hasPromo: computed(() => !!form.basket?.promo || count(terms.value.promos) > 0),
    /** The states in which the high stakes package can't be sold. Empty if the screen doesn't offer this package. */
    restricted: computed(() =>
      offer.packages.some((row) => isRadaDuzedi(row.offer)) ? codesOf(terms.value.restricted) : [],
    ),
    choose: () => void (offer.isCart || pay(offer.ways[0])),
    pay,
    trackTrades: () => trackSignUp('trades', title()),
    before: computed(() => signUpAddress(hasPicks.value ? 'newteam' : 'newteam/form', login.isLoggedIn())),
  }
}
