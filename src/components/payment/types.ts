import type { Params } from '@/app/HttpService'
import type { Reply } from '@/app/request'
import type { Sale } from '@/components/usage/analyticsRecords'

export type { Sale }

/** Something that the app's store or the game sells, whatever the offer of the day. */
export interface Product {
  /** Its number in the stores (SKU). */
  id: string
  kind: 'entry' | 'pass' | 'upgrade' | 'addon' | 'single' | 'pack'
  name: string
  /** What is asked for now, once a store or the game has told it. */
  price?: number
  /** Currency of the price, where it isn't dollars. */
  currency?: string
  /** List price in dollars. */
  original: number
  /** Not on sale. */
  canceled?: boolean
  /** Its name at the store. */
  productId?: string
}

/** One line of an offer, with the price for the way in which this device pays. */
export interface Offer {
  /** As the server names it: "100127", "seasonpass", or the product's number. */
  id: string
  sku: string
  kind: 'package' | 'addon' | 'trades'
  name: string
  title?: string
  description?: string
  /** What a team with this package may see and do; see login/access.ts. */
  code?: string
  /** Trades in a pack; 1 for single ones. */
  count?: number
  /** Dollars, unless there is a `currency`; 0 costs no money. */
  price: number
  currency?: string
  /** The same in dollars, as it is reported to the server. */
  dollars: number
  /** Former price, where it is worth showing. */
  original?: number
  fantasybucks: number
  /** A season pass on sale. */
  isPass?: boolean
}

/** A verified promo code, and what it makes of one package's price. */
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
  /** A pack, one for Fantasy Bucks, or single trades. */
  trades?: Offer
  /** How many single trades. */
  quantity?: number
  promo?: Promo
  /** How a lineup's trades are paid for when none are bought. */
  means?: 'free' | 'prepaid' | 'tradecert'
}

/** A lineup's trades, prepaid trades, a team's upgrade, a new team. */
export type OrderKind = 'trades' | 'packs' | 'upgrade' | 'team'

/** For whom something is bought in a store. */
export interface Buyer {
  member?: string
  /** Missing for a team that isn't there yet. */
  team?: string
}

/** Something bought in a store, until it is recorded with the game and finished there. */
export interface Purchase extends Buyer {
  /** Bought with a team that wasn't signed up yet. */
  isForNewTeam?: boolean
  /** The product's number (SKU). */
  id: string
  name: string
  /** For one, in dollars. */
  price: number
  /** As many as the store sold, whatever was asked for. */
  quantity: number
  /** Name of the store. */
  source: string
  /** The product's name there. */
  productId: string
  /** The store's number for the payment. */
  transaction: string
  receipt: string
  /** The game knows it: the member has what was paid for, and the store can sell the next one. */
  recorded?: boolean
  /** No money was taken: somebody tries things out. */
  sandbox?: boolean
}

/** What a member asked for at one tap. It doesn't change any more, whatever the screen shows meanwhile. */
export interface Order {
  kind: OrderKind
  member?: string
  /** Of whoever signs up a team: the account may only come with it. */
  email?: string
  team?: string
  /** How money is paid: "Web" for a card. None where none is due. */
  store?: string
  /** What money buys. */
  items: OrderItem[]
  /** The choice as the server reads it. */
  fields: Params
  fantasybucks: number
  /** However often the order arrives with this number, it counts once. */
  transaction?: string
}

export interface OrderItem {
  id: string
  /** For the member, when it can't be bought. */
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
  /** The tap on an entry was all: what costs no money is asked about first. */
  direct?: boolean
  /** The golfers that a payment for a lineup's trades is about: `"Marsh, Alden" for "Pike, Rowan"`. */
  trades?: string[]
  /** Sent along and kept nowhere: a new team's name and its owner's account. */
  details?: Params
  /** Throws the reason why the order isn't possible. Runs at the tap, and again before a card is charged. */
  check?(): unknown
  /**
   * What the payment was for, such as the new lineup; it gets the reply to the order. Resolves with the sale that
   * is to be confirmed. When it rejects, the payment stands, and the next try costs nothing.
   */
  deliver?(reply: Recorded): Promise<Sale | undefined>
}

/** The server's reply to an order that it has recorded. */
export type Recorded = Reply & { sale: Sale }

export interface Outcome {
  /** Everything is as the member wanted it. Otherwise a notice has said why not, or the member stopped. */
  done: boolean
  /** The server has said no. */
  refused?: boolean
  /** What was recorded, also where the rest was refused. */
  sale?: Sale
}
