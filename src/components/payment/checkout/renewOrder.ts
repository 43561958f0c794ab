import type { Params } from '@/app/HttpService'
import { exchange, isRefused, Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { buysTradePacks, needsUpgradePackage } from '@/components/login/access'
import { isSignInRefused, useLoginService, type Team } from '@/components/login/LoginService'
import { fullOfTeams } from '@/components/login/teamLimits'
import { chosen, titleOf, totalText } from '@/components/payment/money'
import { amountDue } from '@/components/payment/offers/alreadyPaid'
import { hasUnusedPass } from '@/components/payment/offers/offersFor'
import { isKnownByPurchases, type OpenOrder } from '@/components/payment/orders/openOrder'
import { memberId } from '@/components/payment/orders/OrderBook'
import type { Attempt, Choice, Offer } from '@/components/payment/types'
import { freezeOrder } from './freezeOrder'
import { wordings } from './wordings'

/** Something has changed that the member should know before they pay. The next tap accepts it. */
export class TermsChanged extends Error {
  constructor(
    message: string,
    /** True if the member can have the same for less. */
    readonly isGood = false,
  ) {
    super(message)
  }
}

/**
 * Compares an order with the present before the member pays: they may have bought the same on another device, or the
 * screen may have been open for hours. Loads everything on which the order relies, except what has just been loaded:
 *
 * - here: the member with their teams, and the calendar
 * - `renew` of the attempt: what the screen shows, such as the offers, the promo code or the lineup
 *
 * Throws what has changed if the member would pay more or get less than they have tapped for. The screen then
 * shows the present terms, and the next tap accepts them. A lower price is simply taken.
 */
export async function renewOrder(order: OpenOrder, attempt: Attempt): Promise<void> {
  if (isSettled(order)) return
  const login = useLoginService()
  const hadPass = hasUnusedPass()
  const isRenewed = Promise.resolve(attempt.renew?.())
  // Its problem matters only if there is no simpler reason, such as a team that was given away.
  isRenewed.catch(() => {})
  await Promise.all([
    login.isLoggedIn() ? login.renew().catch(endOrder) : checkAccount(attempt.details),
    useGameService().renew(),
  ])
  // Somebody else has signed in.
  if (order.member !== memberId()) throw new Outdated()
  // Prepaid trades belong to the member. If the selected team was given away, another one can order them.
  if (order.kind === 'packs' && !(order.team && login.getTeam(order.team))) {
    attempt.team = login.getMember()?.teams?.find(buysTradePacks)
    order.team = attempt.team && String(attempt.team.id)
  }
  // The game may have recorded an earlier try of this order. If the order costs no money, send it again: the game then
  // repeats its reply, or says itself why it refuses.
  const canRepeat = order.lacksOnlyName || (order.sent && !order.store)
  const obstacle = canRepeat ? undefined : findObstacle(order)
  if (obstacle) throw new Error(obstacle)
  await isRenewed

  const now = attempt.choice()
  // The member pays nothing more for a team that only lacks a name.
  if (order.lacksOnlyName) return
  const change = findChange(order, attempt.wanted, now) ?? findNews(attempt, now, hadPass)
  if (change && change.message !== attempt.accepted) throw change
  // Something is paid for but no longer on sale. Leave the order as it is, or it would lose that.
  if (findGone(attempt.wanted, now).length) return
  Object.assign(order, freezeOrder(attempt, now))
  // If a question follows, it names these terms. So the next comparison starts from them.
  attempt.wanted = now
}

/**
 * True if the order only has to be sent, whatever has changed: the game has recorded it already, or the member has paid
 * for all of it in the phone's store.
 */
function isSettled(order: OpenOrder): boolean {
  const { items, fantasybucks, purchases = [], isRecorded } = order
  const isBought = items.every(({ id }) => purchases.some((one) => one.id === id))
  return !!isRecorded || (isBought && !fantasybucks && isKnownByPurchases(order))
}

/** Rejects if a visitor's e-mail address has got an account with another password since they began to sign up. */
async function checkAccount({ email, password }: Params = {}): Promise<void> {
  const { sslUrl, source } = useSettingsService()
  const url = `${sslUrl}/javascript/checkauth.cgi`
  if (!email) return
  await exchange({ action: 'POST', url, data: { source, email, password } }).catch((reason) => {
    throw isRefused(reason)
      ? new Error('This email address has an account now. Sign in to add a team.')
      : reason
  })
}

function endOrder(reason: unknown): never {
  // The login service has told the member to sign in again.
  throw isSignInRefused(reason) ? new Outdated() : reason
}

/** Returns why the game would refuse the order, whatever it contains. */
function findObstacle({ kind, team, fantasybucks }: OpenOrder): string | undefined {
  const login = useLoginService()
  const { isTrading, isUpgrade, isRegistration } = useGameService()
  // Prepaid trades for Fantasy Bucks are always on sale.
  const sellsPacks = () => fantasybucks > 0 || isUpgrade()
  const isOpen = { trades: isTrading, packs: sellsPacks, upgrade: isUpgrade, team: isRegistration }[kind]
  if (!isOpen() && !useSettingsService().debug) return wordings[kind].closed
  if (team ? !login.getTeam(team) : kind !== 'team') return 'This team is no longer yours.'
  return kind === 'team' ? fullOfTeams(login.getMember()) : undefined
}

/** Returns in one sentence why the member would pay more or get less than they have tapped for. */
function findChange(
  { team: id, sent, purchases = [] }: OpenOrder,
  wanted: Choice,
  now: Choice,
): TermsChanged | undefined {
  if (now.means !== wanted.means) {
    if (wanted.trades || (wanted.means === 'tradecert' && now.means === 'prepaid')) {
      const news = now.means === 'free' ? 'Trades are free now.' : 'You have enough prepaid trades now.'
      return new TermsChanged(news, true)
    }
    if (now.means !== 'free') return new TermsChanged(noLonger[wanted.means!])
  }
  // Some things are paid for: the phone's store has sold them, or an earlier try of this order has used the season pass.
  const isPaid = (offer: Offer) =>
    purchases.some((one) => one.id === offer.sku) || (!!sent && offer.id === 'seasonpass')
  const gone = findGone(wanted, now).find((offer) => !isPaid(offer))
  if (gone) return new TermsChanged(whyGone(gone, useLoginService().getTeam(id)))
  const [before, due] = [amountDue(wanted, id), amountDue(now, id)]
  const isDearer = due.price > before.price || due.fantasybucks > before.fantasybucks
  return isDearer ? new TermsChanged(`The price has risen to ${totalText(due)}.`) : undefined
}

/** Returns what the member may have done on another device, and might now pay for a second time. */
function findNews({ kind, details }: Attempt, { package: pack }: Choice, hadPass: boolean) {
  if (pack && pack.price > 0 && !hadPass && hasUnusedPass())
    return new TermsChanged('You have a season pass now. Choose it to pay nothing.', true)
  const name = details?.teamname
  const isTaken =
    kind === 'team' &&
    useLoginService()
      .getMember()
      ?.teams?.some((team) => team.name === name)
  return isTaken
    ? new TermsChanged(`You already have a team named "${name}". Tap again to add another.`)
    : undefined
}

/** Returns what the member had chosen but can't buy any more. */
const findGone = (wanted: Choice, now: Choice): Offer[] =>
  chosen(wanted).filter(({ kind, id }) => !chosen(now).some((one) => one.kind === kind && one.id === id))

const noLonger: Record<NonNullable<Choice['means']>, string> = {
  free: 'Trades are no longer free.',
  prepaid: 'You no longer have enough prepaid trades.',
  tradecert: 'You have used your last certificate.',
}

function whyGone(offer: Offer, team?: Team): string {
  const { id, kind, isPass, fantasybucks } = offer
  if (fantasybucks > (useLoginService().getMember()?.fantasybucks ?? 0))
    return 'Not enough Fantasy Bucks available'
  if (kind === 'package' && team && !needsUpgradePackage(team)) return 'This team has been upgraded already.'
  if (id === 'seasonpass') return 'Your season pass has been used for another team.'
  const isOwned = isPass || (kind === 'addon' && team?.protected)
  return `${isOwned ? 'Already owned' : 'No longer available'}: ${titleOf(offer)}`
}
