import type { Params } from '@/app/HttpService'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { requestOrigin } from '@/components/general/requestOrigin'
import { quantityOf, totals } from '@/components/payment/money'
import type { Choice, Order, OrderKind } from '@/components/payment/types'

/** Turns the member's choice into request fields. Each kind of order has different ones. */
export function choiceFields(kind: OrderKind, choice: Choice, store?: string): Params {
  const { package: entry, addons = [], trades, promo, means } = choice
  const { dollars, fantasybucks } = totals(choice, store)
  const isSingle = trades?.count === 1
  // The server expects the number of trades for a pack, the text id for a pack for Fantasy Bucks, and the price for a
  // single trade.
  const wanted = trades && (isSingle ? trades.dollars : trades.sku ? trades.count : trades.id)
  const number = isSingle ? { paidtrades: quantityOf(choice, trades) } : {}
  const code = promo?.pkgid === entry?.id ? promo?.code : undefined
  const basket = {
    package: entry?.id,
    addon: addons.map(({ id }) => id),
    numTrades: wanted ?? '',
    price: dollars.toFixed(2),
  }
  switch (kind) {
    case 'trades':
      return { howpay: means ?? wanted, ...number, store }
    case 'packs':
      return { howpay: wanted, numTrades: wanted, ...number, store }
    case 'upgrade':
      return { ...basket, code: entry?.code, promocode: code, fantasybucks: fantasybucks || undefined, store }
    case 'team':
      return { ...basket, promo_code: code }
  }
}

export function upgradePath(team: number | string): string {
  const { url } = useGameService().getDetails()
  return url ? `${url}/team/${encodeURIComponent(team)}/upgrade/confirm` : '/scripts/upgrade.cgi'
}

/** Returns the address and fields of the request for an order. The payment fields aren't included. */
export function orderRequest({ kind, team, transaction, fields }: Order) {
  const { sslUrl, source } = useSettingsService()
  const { id: game, url } = useGameService().getDetails()
  const upgrade = {
    path: upgradePath(team ?? ''),
    type: 'upgrade',
    redirect: 'no',
  }
  const { path, ...more } = {
    trades: { path: '/scripts/addsaleTrade.cgi' },
    packs: upgrade,
    upgrade,
    team: { path: `${url}/register/confirm/`, type: 'register', redirect: 'no' },
  }[kind]
  const common = { game, team, action: 'confirm', source, transaction }
  return { url: sslUrl + path, data: { ...common, ...more, ...fields, ...requestOrigin() } as Params }
}
