/*
 * Sells season passes, upgrades, add-ons and trades, and looks up recorded orders and promo codes.
 * A purchase is first turned into order lines with the helpers from `ordering`, then handed to
 * `settle` inside a callback for `once`. The team and member records in the replies are built
 * after that, so they are read once the sale has been settled.
 */
import { SEASON_PASS, terms } from '../data/catalogue'
import { ACCESS_DENIED } from '../envelope'
import { Refusal, type Answer, type Ask, type Route, type Team, type World } from '../types'
import { isUpgrade } from '../world/calendar'
import { once } from '../world/once'
import { hasLiveStatistics, isBelowComplete, line, settle } from '../world/orders'
import { ledgerKey } from '../world/payment'
import { memberRecord, teamRecord } from '../world/records'
import { addonLines, checkResidence, offers, packageLines, productBy, promoBy, tradeLines } from './ordering'

const UPGRADES = '/golf/razevivez/team/:team/upgrade'

export const routes: Route[] = [
  {
    method: 'GET',
    path: '/scripts/howpayTrade.cgi',
    needs: 'open',
    answer: () => ({ trades: offers('trades') }),
  },
  { method: 'POST', path: '/javascript/checkorder.cgi', needs: 'open', answer: isRecorded },
  { method: 'POST', path: '/seasonpass/register/confirm', needs: 'member', answer: buySeasonPass },
  { method: 'GET', path: UPGRADES, needs: 'team', answer: offer },
  {
    method: 'POST',
    path: `${UPGRADES}/confirm`,
    aliases: ['/scripts/upgrade.cgi'],
    needs: 'team',
    answer: order,
  },
  { method: 'GET', path: '/javascript/checkpromo.cgi', needs: 'open', answer: checkPromo },
]

function isRecorded({ params }: Ask, world: World): Answer {
  // The ledger key needs both the product's sku and the transaction, so the right transaction with
  // another sku isn't found.
  const sale = world.ledger.get(ledgerKey(params.get('sku') ?? '', params.get('transaction') ?? ''))
  if (!sale) throw new Refusal('This order is not recorded.')
  return { sale }
}

function buySeasonPass({ member, params }: Ask, world: World): Answer {
  const lines = [line(productBy('sku', SEASON_PASS)!)]
  // The key names the kind of order and the member, so it differs from the key of an upgrade or a
  // message with the same transaction.
  const { sale } = once(world, `seasonpass|${member!.id}`, params.get('transaction'), () => ({
    sale: settle(world, { member: member!, lines, params }),
  }))
  return { sale, member: memberRecord(member!) }
}

// ---------------------------------------------------------------- upgrades

/** Returns what this team can still buy. Packs of trades are always included. */
function offer({ team }: Ask, world: World): Answer {
  const isOpen = isUpgrade(world)
  return {
    registration: {
      package: isOpen && isBelowComplete(team!) ? offers('upgrade') : [],
      addon: isOpen && hasLiveStatistics(team!) && !team!.protected ? offers('protection') : [],
      trades: offers('trades'),
      ...terms,
      promos: world.switches.promos,
    },
  }
}

function order(ask: Ask, world: World): Answer {
  const { member, team, params } = ask
  // The key holds the member but not the team. The outcome therefore keeps its team, and the reply
  // describes the team that belongs to the sale, even if `once` returns an earlier outcome.
  const outcome = once(world, `upgrade|${member!.id}`, params.get('transaction'), () => ({
    sale: settleUpgrade(ask, world),
    team: team!,
  }))
  return {
    sale: outcome.sale,
    team: teamRecord(world, outcome.team),
    member: memberRecord(member!),
  }
}

function settleUpgrade({ member, team, params }: Ask, world: World) {
  const wanted = params.get('package') ?? ''
  if (!wanted && !mayOrderAlone(team!) && params.get('payment') !== 'appstore')
    throw new Refusal(ACCESS_DENIED)
  // An empty id gives undefined without an error, which is how orders of only add-ons or trades
  // get through. An id that was sent but isn't in the catalogue is refused.
  const product = productBy('id', wanted)
  if (wanted && !product) throw new Refusal('This package is not available.')

  const code = params.get('promocode')
  // An invalid code stops the whole order, even one without a package. A valid code for a
  // different package does not: `packageLines` keeps the normal price, and no promo is passed to
  // `settle`.
  const promo = code ? promoBy(world, code, 'upgrade') : undefined
  const packages = product ? packageLines(product, promo) : []
  // The choice of trades is joined with `||`, so an empty `numTrades` falls through to `howpay`.
  // If both are empty, `tradeLines` adds nothing.
  const lines = [
    ...packages,
    ...addonLines(params),
    ...tradeLines(params.get('numTrades') || params.get('howpay') || '', params),
  ]
  return settle(world, {
    member: member!,
    team: team!,
    lines,
    params,
    promo: product && promo?.pkgid === product.id ? promo.code : undefined,
    // Only the package lines are checked against the member's residence; add-ons and trades are
    // not part of it.
    verify: () => checkResidence(packages, member!),
  })
}

/**
 * True if the team can order add-ons and trades without a package. Other teams can't, unless a phone's store has
 * already sold them.
 */
function mayOrderAlone({ code }: Team): boolean {
  return ['C', 'M', 'H', 'U'].includes(code)
}

function checkPromo({ params }: Ask, world: World): Answer {
  // Any type other than "upgrade", even a missing one, is looked up as a registration code.
  const type = params.get('type') === 'upgrade' ? 'upgrade' : 'registration'
  const { type: _, ...promo } = promoBy(world, params.get('code') ?? '', type)
  return { promo }
}
