import { vi } from 'vitest'
import { amount, sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { buysTradePacks, isActive } from '@/components/login/access'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { fullOfTeams } from '@/components/login/teamLimits'
import { PurchaseTradeCtrl } from '@/components/member/trade/PurchaseTradeCtrl'
import type { Totals } from '@/components/payment/money'
import { amountDue } from '@/components/payment/offers/alreadyPaid'
import { bucksPacks, findTrades, type Offers } from '@/components/payment/offers/offersFor'
import type { Basket, BasketOffer } from '@/components/payment/offers/useBasket'
import { usePaymentService } from '@/components/payment/stores/PaymentService'
import type { Choice, Offer, OrderKind, Promo } from '@/components/payment/types'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerService } from '@/components/player/PlayerService'
import { RegistrationPackageCtrl } from '@/components/reg/package/RegistrationPackageCtrl'
import { RegistrationCtrl } from '@/components/reg/RegistrationCtrl'
import { useRegistrationFormService } from '@/components/reg/RegistrationFormService'
import { blankRoster } from '@/components/team/lineupRecord'
import { TradePaymentCtrl } from '@/components/team/trade/TradePaymentCtrl'
import { useTradeService, type TradeSlot } from '@/components/team/trade/TradeService'
import { UpgradeTeamCtrl } from '@/components/upgrade/UpgradeTeamCtrl'
import { refusedNames } from '../local/service/data/names'
import { promos } from '../local/service/data/promos'
import type { World } from '../local/service/types'
import { lineupPeriod } from '../local/service/world/calendar'
import { lineupOf, NOBODY } from '../local/service/world/lineups'
import { pick, random, shuffled, type Random } from '../local/service/world/random'
import { openScreen } from './openScreen'

let leave = () => {}

/** Opens a screen, and leaves the one that was open before. */
const goTo: typeof openScreen = async (...args) => {
  leave()
  const opened = await openScreen(...args)
  leave = () => (opened.isShown.value = false)
  return opened
}

/** A screen that sells something. */
export interface BuyingScreen {
  kind: OrderKind
  /** Missing for a new team. */
  team?: Team
  /** Chooses what the member wants, as far as the screen offers it. */
  choose(): unknown
  choice(): Choice
  /** The amount to pay, as the screen shows it. */
  totals(): Totals
  /** The ways to pay. */
  ways(): string[]
  /** False if the pay button is disabled. */
  canPay(): boolean
  pay(way?: string): Promise<unknown>
  /** The ids of the golfers whom the order will save. */
  lineup?(): string[]
  /** How many trades are pending, and how many prepaid ones the screen showed when the member chose to buy more. */
  trades?(): { pending: number; prepaid: number }
}

/** What the member wants. They want the same when they open the screen again after a crash. */
interface Wish extends Partial<Omit<Basket, 'promo'>> {
  promo?: Promo | 'none'
  /** The number of single trades. */
  quantity?: number
  /** The golfers whom they pick, by place in the lineup. */
  golfers?: [place: string, id: string][]
}

interface Taste {
  /** True to buy ten trades again and again. Late approvals are then for the same product. */
  isSteady?: boolean
  /** True to buy enough trades for all golfers at once. Otherwise the order may be impossible. */
  isCareful?: boolean
}

interface Visit extends Taste {
  world: World
  next: Random
  wish: Wish
}

/**
 * Decides at random what the signed-in member wants to buy. Returns a function that opens the screen for it. After a crash
 * of the app, the member can open it again and choose the same.
 */
export function planPurchase(world: World, seed: string, taste: Taste): () => Promise<BuyingScreen> {
  const next = random(seed)
  const { teams = [] } = useLoginService().getMember()!
  const hasGolfers = ({ id }: Team) => lineupOf(world, String(id), lineupPeriod(world)) !== NOBODY
  const traders = teams.filter((team) => isActive(team) && hasGolfers(team))
  const buyers = teams.filter(buysTradePacks)
  const game = useGameService()
  const screens: [open: typeof openPacks, teams: (Team | undefined)[]][] = [
    [openPacks, buyers],
    [openTrades, game.isTrading() ? traders : []],
    [openUpgrade, teams],
    [openSignUp, teams.length < 4 ? [undefined] : []],
  ]
  const possible = screens.filter(([, teams]) => teams.length)
  const [open, forTeams] = taste.isSteady && buyers.length ? screens[0]! : pick(possible, next)
  const team = pick(forTeams, next)
  const visit = { world, next, wish: {}, ...taste }
  return () => open(visit, team!)
}

const loaded = (isLoaded: () => unknown) => vi.waitUntil(isLoaded, { interval: 1, timeout: 20_000 })
const chance = (percent: number, next: Random) => next() * 100 < percent

/** Returns a pack of trades, single trades, or a pack for Fantasy Bucks. `needed` is the number of trades to pay for. */
function pickTrades(offers: Offers, visit: Visit, needed = 1): [Offer, number?] | undefined {
  const { next, isSteady, isCareful, wish } = visit
  const { packs, single } = offers
  const { fantasybucks } = useLoginService().getMember()!
  const forBucks = bucksPacks.filter((pack) => pack.fantasybucks <= fantasybucks)
  const possible = isSteady ? packs.slice(0, 1) : [...packs, ...(single ? [single] : []), ...forBucks]
  const sensible = possible.filter(({ count }) => !isCareful || count! >= needed)
  wish.trades ??= pick(sensible, next)?.id
  wish.quantity ??= 1 + Math.floor(next() * 5)
  const wanted = wish.trades && findTrades(offers, wish.trades)
  const { mostSingles, getAvailable } = usePaymentService()
  const quantity = Math.min(wish.quantity, mostSingles(getAvailable()[0]))
  return wanted ? [wanted, wanted === single ? quantity : undefined] : undefined
}

async function openPacks(visit: Visit, team: Team): Promise<BuyingScreen> {
  useLoginService().setTeam(team.id)
  const { screen } = await goTo('/member/purchase', PurchaseTradeCtrl)
  await loaded(() => screen.offers.value)
  const isCart = () => screen.offers.value!.isCart
  // Without a cart, the tap on a pack buys it.
  const buyAtOnce = () => screen.choose(...pickTrades(screen.offers.value!, visit)!)
  function choice(): Choice {
    if (isCart()) return screen.choice.value
    const [trades, quantity] = pickTrades(screen.offers.value!, visit) ?? []
    return { trades, quantity }
  }
  return {
    kind: 'packs',
    team,
    choose: () => isCart() && pickTrades(screen.offers.value!, visit) && buyAtOnce(),
    choice,
    totals: () => amountDue(choice()),
    ways: () => screen.ways.value,
    canPay: () => !!choice().trades,
    pay: (way) => (isCart() ? screen.pay(way) : buyAtOnce()),
  }
}

/** Picks golfers who aren't in the lineup yet. They cost at most as much as those whom they replace, or $16 million. */
function pickGolfers(roster: TradeSlot[], count: number, { world, next }: Visit): [string, string][] {
  const taken = roster.map(({ player }) => String(player?.id))
  const dearest = [...world.golfers.values()].sort((a, b) => b.salary - a.salary)
  return shuffled(roster, next)
    .slice(0, count)
    .map(({ id, player }) => {
      const most = amount(player?.salary) || 16
      const golfer = dearest.find((one) => one.salary <= most && !taken.includes(one.id)) ?? dearest.at(-1)!
      taken.push(golfer.id)
      return [id, golfer.id]
    })
}

async function findGolfers(picked: [string, string][]): Promise<[string, Player][]> {
  const golfers = await usePlayerService().findBySelected(
    picked.map(([, id]) => id),
    true,
  )
  return picked.map(([place, id]) => [place, golfers.find((golfer) => sameId(golfer.id, id))!])
}

async function openTrades(visit: Visit, team: Team): Promise<BuyingScreen> {
  const { next, wish } = visit
  useLoginService().setTeam(team.id)
  const trades = useTradeService()
  await trades.getRoster()
  wish.golfers ??= pickGolfers(trades.team.roster, 1 + Math.floor(next() * 3), visit)
  for (const [place, golfer] of await findGolfers(wish.golfers)) trades.trade(place, golfer)

  const id = String(team.id)
  const { screen } = await goTo(`/member/trades/${id}/payment`, TradePaymentCtrl, { teamId: id })
  await loaded(() => screen.offers.value)
  let prepaid = 0
  return {
    kind: 'trades',
    team,
    choose() {
      const buys = wish.trades || chance(50, next) || !screen.canPay.value
      const mayBuy = screen.canPurchase.value && screen.choice.value.means !== 'free'
      const wanted = buys && mayBuy && pickTrades(screen.offers.value!, visit, screen.pending.value.length)
      if (!wanted) return
      prepaid = screen.prepaid.value
      screen.choosePurchase(...wanted)
    },
    choice: () => screen.choice.value,
    totals: () => screen.totals.value,
    ways: () => screen.ways.value,
    canPay: () => screen.canPay.value && screen.pending.value.length > 0,
    pay: screen.pay,
    lineup: () => trades.team.roster.map(({ player }) => String(player?.id)),
    trades: () => ({ pending: screen.pending.value.length, prepaid }),
  }
}

/** Chooses a package, add-ons and trades, and sometimes enters a promo code. */
function fillBasket(offer: BasketOffer, { next, wish }: Visit): void {
  const packages = offer.packages.filter(({ reason }) => !reason)
  wish.package ??= pick(packages, next)?.offer.id
  wish.addons ??= offer.addons.filter(() => chance(60, next)).map(({ id }) => id)
  const hasOthers = wish.package || wish.addons.length
  wish.trades ??= offer.hasTrades && (!hasOthers || chance(30, next)) ? pick(offer.packs, next).id : 'none'
  const codes = promos.filter(
    ({ type, fantasybucks }) => type === offer.promoType && fantasybucks <= offer.fantasybucks,
  )
  wish.promo ??= pick([...codes, 'none', 'none'], next)
  if (wish.package) offer.choosePackage(wish.package)
  for (const id of wish.addons) offer.chooseAddon(id)
  offer.chooseTrades(wish.trades)
  // Without a way to pay, the screen doesn't offer the package of this code. Then the member forgets the code.
  if (wish.promo !== 'none' && !offer.takePromo(wish.promo)) wish.promo = 'none'
}

async function openUpgrade(visit: Visit, team: Team): Promise<BuyingScreen> {
  const id = String(team.id)
  const { screen } = await goTo(`/member/upgrade/${id}`, UpgradeTeamCtrl, { teamId: id })
  const { offer } = screen
  await loaded(() => screen.status.value !== 'loading')
  return {
    kind: 'upgrade',
    team,
    choose: () => fillBasket(offer, visit),
    choice: () => offer.choice,
    totals: () => offer.totals,
    ways: () => offer.ways,
    canPay: () => screen.canPay.value,
    pay: screen.pay,
  }
}

async function openSignUp(visit: Visit): Promise<BuyingScreen> {
  const { next, wish } = visit
  const login = useLoginService()
  const { getDetails, reset } = useRegistrationFormService()
  reset()
  const form = getDetails()
  form.teamname = chance(20, next) ? refusedNames[0] : 'Random Birdies'
  wish.golfers ??= useGameService().isTrading() ? pickGolfers(blankRoster(), 6, visit) : []
  if (wish.golfers.length)
    form.roster = (await findGolfers(wish.golfers)).map(([id, player]) => ({ id, player }))
  let frame!: ReturnType<typeof RegistrationCtrl>
  const { screen } = await goTo(
    '/member/reg/package',
    RegistrationPackageCtrl,
    {},
    () => (frame = RegistrationCtrl()),
  )
  const { offer } = screen
  return {
    kind: 'team',
    choose: () => fillBasket(offer, visit),
    choice: () => (screen.isPaid.value ? {} : offer.choice),
    totals: () => offer.totals,
    ways: () => offer.ways,
    canPay() {
      // If the team isn't possible any more, the frame opens another screen.
      if (!frame.steps.team || fullOfTeams(login.getMember())) return false
      return screen.isPaid.value || !!offer.choice.package
    },
    async pay(way) {
      await screen.pay(way)
      // The game may have refused the name. Then the member enters another one.
      form.teamname = 'Random Birdies'
    },
    lineup: () => form.roster?.map(({ player }) => String(player?.id)) ?? [],
  }
}
