import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { count } from '@/app/readers'
import { prefetch } from '@/app/router'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useGameService } from '@/components/game/GameService'
import { openSeason } from '@/components/game/openSeason'
import { isBasic, isRadaDuzedi } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { teamLimits } from '@/components/login/teamLimits'
import { offersFor } from '@/components/payment/offers/offersFor'
import { useBasket } from '@/components/payment/offers/useBasket'
import { useOrderBook } from '@/components/payment/orders/OrderBook'
import type { Sale } from '@/components/payment/types'
import { useRegistrationFormService } from '@/components/reg/RegistrationFormService'
import { useRegistrationService } from '@/components/reg/RegistrationService'
import { codesOf } from '@/components/reg/residence'
import { noticeAddress, signUpAddress } from '@/components/reg/steps'
import { trackSignUp } from '@/components/reg/trackSignUp'
import { useSignUp } from '@/components/reg/useSignUp'

/** The last step: what the new team gets, and who pays for it how. */
export function RegistrationPackageCtrl() {
  const { address } = usePlace()
  const router = useRouter()
  const game = useGameService()
  const login = useLoginService()
  const registration = useRegistrationService()
  const { form, hasPicks } = useSignUp()

  const terms = computed(() => game.getDetails().registration ?? {})
  const title = () => `${game.getDetails().name} Registration`

  const offer = useBasket({
    basket: () => form.basket ?? { addons: [] },
    offers: () => offersFor('team', terms.value),
    promoType: 'registration',
    isBlocked: (pack) => registration.isBlocked(pack, form),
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
      // The new team's lineup comes next.
      prefetch('member', 'member.team', 'member.team.roster')
      if (isBarred()) void router.replace(noticeAddress('restricted', login.isLoggedIn()))
    },
  })

  /** There would be a package, but for where the member lives. */
  function isBarred(): boolean {
    const { packages } = offersFor('team', terms.value)
    return !offer.packages.length && packages.some((pack) => registration.isBlocked(pack, form))
  }

  async function pay(way?: string): Promise<void> {
    if (!openSeason()) return void router.replace(noticeAddress('unavailable', login.isLoggedIn()))
    const { choice, isCart } = offer
    const { done, sale } = await registration.register(form, { choice, store: way, direct: !isCart })
    if (done && sale) return welcome(sale)
    void offer.checkPromo()
    // Sign-ups may have ended since the calendar came: the frame says so.
    void game.load().catch(() => undefined)
    // The account stands though the team doesn't: it goes on where members sign up their teams.
    if (login.isLoggedIn() && address === '/reg/package') await router.replace('/member/reg/package')
  }

  async function welcome({ teamid, confirmation }: Sale): Promise<void> {
    // Nothing is left to ask about on the way out.
    useRegistrationFormService().reset()
    const number = confirmation ? `/confirm/${encodeURIComponent(String(confirmation))}` : ''
    await router.replace(`/member/team/${encodeURIComponent(String(teamid))}/roster${number}`)
  }

  return {
    offer,
    /** The payment stands, and only the team's name was refused. */
    isPaid: computed(() => useOrderBook().hasPaidTeam),
    hasPromo: computed(() => !!form.basket?.promo || count(terms.value.promos) > 0),
    /** Where nobody may play for high stakes, if somebody may. */
    restricted: computed(() =>
      offer.packages.some((row) => isRadaDuzedi(row.offer)) ? codesOf(terms.value.restricted) : [],
    ),
    choose: () => void (offer.isCart || pay(offer.ways[0])),
    pay,
    trackTrades: () => trackSignUp('trades', title()),
    before: computed(() => signUpAddress(hasPicks.value ? 'newteam' : 'newteam/form', login.isLoggedIn())),
  }
}
