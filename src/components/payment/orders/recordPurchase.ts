import type { Params } from '@/app/HttpService'
import { isRecord, list, sameId } from '@/app/readers'
import { exchange, Outdated, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { requestOrigin } from '@/components/general/requestOrigin'
import { seesLiveScores } from '@/components/login/access'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { catalogue, numberInSku } from '@/components/payment/catalogue'
import type { Product, Purchase, Sale } from '@/components/payment/types'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { isOwn } from './OrderBook'
import { upgradePath } from './orderRequest'
import { shortCharge, storeFields } from './storeFields'

const kindOf = ({ id }: Purchase): Product['kind'] | undefined =>
  catalogue().find((one) => one.id === id)?.kind

/** Returns the sale that the game has recorded for this purchase, or `undefined` if there is none. */
export async function findSale(purchase: Purchase): Promise<Sale | undefined> {
  const { sslUrl } = useSettingsService()
  const reply = await exchange({
    action: 'POST',
    url: `${sslUrl}/javascript/checkorder.cgi`,
    data: {
      sku: purchase.id,
      transaction: shortCharge(purchase),
      source: purchase.source,
      member: purchase.member ?? useLoginService().getMember()?.id,
    },
    emptyIf: 'any',
  })
  const [sale] = list(reply.sale ?? reply.list ?? reply)
  return isRecord(sale) && sale.id ? (sale as Sale) : undefined
}

/**
 * Tells the game about a purchase that belongs to no order, so that the member gets it. Returns `undefined` if the
 * purchase has to wait: single trades for the next order, packages for the next new team.
 */
export async function recordPurchase(purchase: Purchase, team?: Pick<Team, 'id'>): Promise<Sale | undefined> {
  const login = useLoginService()
  const target = addressFor(purchase, team?.id)
  if (!target) return undefined
  const { sslUrl } = useSettingsService()
  const { transaction } = await login.getTransaction()
  if (!transaction) throw new Error(`No transaction to record: ${purchase.id}`)
  // Another member may have signed in meanwhile. They must not get what this one has paid for.
  if (!isOwn(purchase)) throw new Outdated()
  const { path, ...fields } = target
  const reply: Reply = await exchange({
    action: 'POST',
    url: sslUrl + path,
    data: {
      redirect: 'no',
      game: useGameService().getDetails().id,
      action: 'confirm',
      price: purchase.price,
      numTrades: '',
      ...storeFields([purchase]),
      ...fields,
      ...requestOrigin(),
      transaction,
    },
  })
  if (isRecord(reply.member)) login.updateMember(reply.member)
  if (isRecord(reply.team)) login.updateTeam(reply.team as { id: string })
  if (!reply.sale) throw new Error(`[${purchase.id}] Unknown error. Cannot record!`)
  useAnalyticsService().trackSale(reply.sale as Sale)
  return reply.sale as Sale
}

function addressFor(purchase: Purchase, wanted?: Team['id']): (Params & { path: string }) | undefined {
  const kind = kindOf(purchase)
  const number = numberInSku(purchase.id)
  if (kind === 'pass') return { path: '/seasonpass/register/confirm', ...passFields(number) }
  if (!useGameService().isUpgrade()) return undefined
  const team = teamFor(purchase, wanted)
  if (!team) return undefined
  const item = { upgrade: { package: number }, addon: { addon: number }, pack: { numTrades: number } }
  return { path: upgradePath(team), team, type: 'upgrade', ...item[kind as keyof typeof item] }
}

/**
 * The request fields for a season pass. It belongs to the member, not to a team, and the server expects all data of
 * the account.
 */
function passFields(number: string): Params {
  const { firstname, lastname, address, email, password, hint, answer } = useLoginService().getMember() ?? {}
  return {
    game: '0',
    type: 'register',
    package: `-${number}`,
    seasonpass: 'Y',
    firstname,
    lastname,
    ...address,
    email,
    password,
    passhintquestion: hint,
    passhintanswer: answer,
  }
}

/** For each kind of product: true if the team can use it. */
const suits: Partial<Record<Product['kind'], (team: Team) => boolean>> = {
  upgrade: (team) => !!team.code && !seesLiveScores(team),
  addon: (team) => seesLiveScores(team) && !team.protected,
  pack: seesLiveScores,
}

/**
 * True if the team for which this was bought can't use it any more: it has got the same in another way, or it is no longer
 * the member's.
 */
export function isLeftOver(purchase: Purchase): boolean {
  const kind = kindOf(purchase)
  const fits = kind === 'upgrade' || kind === 'addon' ? suits[kind] : undefined
  const { teams } = useLoginService().getMember() ?? {}
  if (!fits || !teams || purchase.team === undefined) return false
  return !teams.some((team) => sameId(team.id, purchase.team) && fits(team))
}

/**
 * Returns the team that gets the purchase: the one that the member has just chosen (`wanted`), or the one for which it
 * was bought. If the app doesn't know it, for example because it was bought on another phone, only a team that is the
 * only possible one gets it. With several, the member must choose.
 */
function teamFor(purchase: Purchase, wanted?: Team['id']): Team['id'] | undefined {
  const kind = kindOf(purchase)
  const fits = kind && suits[kind]
  if (!fits) return undefined
  const login = useLoginService()
  const teams = (login.getMember()?.teams ?? []).filter(fits)
  const find = (id?: Team['id']) => teams.find((team) => sameId(team.id, id))?.id
  // Trades belong to the member, so any team will do.
  if (kind === 'pack') return find(wanted ?? purchase.team ?? login.getSelectedTeam()?.id) ?? teams[0]?.id
  if (wanted !== undefined) return find(wanted)
  if (purchase.team !== undefined) return find(purchase.team)
  // The app has asked the member, or the purchase is for a new team that doesn't exist yet.
  if (purchase.isOffered || purchase.isForNewTeam) return undefined
  return teams.length === 1 ? teams[0]!.id : undefined
}
