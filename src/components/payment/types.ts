import type { Params } from '@/app/HttpService'
import type { Reply } from '@/app/request'
import type { Sale } from '@/components/usage/analyticsRecords'

export type { Sale }

/** A product of the phone's store or of the game. Whether a team can buy it depends on the offer. */
export interface Product {
  /** SKU, the same in all stores. */
  id: string
  kind: 'entry' | 'pass' | 'upgrade' | 'addon' | 'single' | 'pack'
  name: string
  /** Present price. Missing until the store or the game has sent it. */
  price?: number
  /** Currency of `price` if it isn't dollars. */
  currency?: string
  /** List price in dollars. */
  original: number
  /** Not on sale. */
  canceled?: boolean
  /** The product's id in the store; only products that the store sells have one. */
  productId?: string
}

/** An entry that can be chosen, with the price for this device's way to pay. */
export interface Offer {
  /** The server's id, such as "100127" or "seasonpass", or else the SKU. */
  id: string
  sku: string
  kind: 'package' | 'addon' | 'trades'
  name: string
  title?: string
  description?: string
  /** Access code that the package gives a team, see `login/access.ts`. */
  code?: string
  /** Number of trades in a pack; 1 for single trades. */
  count?: number
  /** In dollars, unless there is a `currency`. 0 if it costs no money. */
  price: number
  currency?: string
  /** The price in dollars, for the server. */
  dollars: number
  /** Former price, if it was noticeably higher. */
  original?: number
  fantasybucks: number
  /** A season pass that the member can buy. */
  isPass?: boolean
}

/** A valid promo code and the price that it gives one package. */
export interface Promo {
  code: string
  pkgid: string
  price: number
  fantasybucks: number
}

/** What the member has chosen on one screen. */
export interface Choice {
  package?: Offer
  addons?: Offer[]
  /** A pack, a pack for Fantasy Bucks, or single trades. */
  trades?: Offer
  /** How many single trades. */
  quantity?: number
  promo?: Promo
  /** How the trades of a lineup are paid if the member buys none. */
  means?: 'free' | 'prepaid' | 'tradecert'
}

/** Trades of a lineup, prepaid trades, an upgrade of a team, a new team. */
export type OrderKind = 'trades' | 'packs' | 'upgrade' | 'team'

/** The member and team for whom something is bought in a store. */
export interface Buyer {
  member?: string
  /** Missing for a new team, which has no id yet. */
  team?: string
}

/** Something bought in a store, until it is recorded with the game and finished there. */
export interface Purchase extends Buyer {
  /** Bought together with a new team. */
  isForNewTeam?: boolean
  /** SKU of the product. */
  id: string
  name: string
  /** In dollars, for one piece. */
  price: number
  /** The number that the store has sold, which may differ from the order. */
  quantity: number
  /** Name of the store. */
  source: string
  /** The product's id in the store. */
  productId: string
  /** The store's id of the payment. */
  transaction: string
  receipt: string
  /** The game knows the purchase and has given the member the product. The store can sell it again. */
  recorded?: boolean
  /** A test purchase without money. */
  sandbox?: boolean
}

/** An order as it was at the tap. It doesn't change when the screen does. */
export interface Order {
  kind: OrderKind
  member?: string
  /** E-mail address of the new team's owner, who may get an account only with this order. */
  email?: string
  team?: string
  /** How money is paid, "Web" for a card. Missing if the order costs no money. */
  store?: string
  /** Everything that costs money. */
  items: OrderItem[]
  /** The choice in the server's request fields. */
  fields: Params
  fantasybucks: number
  /** The server counts orders with the same number once. */
  transaction?: string
}

export interface OrderItem {
  id: string
  /** Names the item in notices. */
  title: string
  quantity: number
}

export interface CheckoutRequest {
  kind: OrderKind
  /** A new team has no id yet. */
  team?: { id: number | string }
  choice: Choice
  /** How money is paid: one of `PaymentService.getAvailable()`. */
  store?: string
  /** Ordered by one tap on a list entry, without a form. If it is free, the app asks first. */
  direct?: boolean
  /** The trades of the lineup that is paid for: `"Marsh, Alden" for "Pike, Rowan"`. */
  trades?: string[]
  /** A new team's name and its owner's account. They are sent, but never stored. */
  details?: Params
  /** Throws the reason why the order isn't possible. Runs at the tap, and again before a card is charged. */
  check?(): unknown
  /**
   * Saves what was paid for, such as the new lineup. Resolves with the sale to confirm. If it rejects, the payment counts
   * all the same, and the next try costs nothing.
   */
  deliver?(reply: Receipt): Promise<Sale | undefined>
}

/** The server's reply to an order that it has recorded. */
export type Receipt = Reply & { sale: Sale }

export interface Outcome {
  /** The order succeeded. Otherwise a notice has told the member why not, or the member stopped. */
  done: boolean
  /** The server refused the order. */
  refused?: boolean
  /** The recorded sale, even if the rest of the order was refused. */
  sale?: Sale
}
