import type { Params } from '@/app/HttpService'
import type { Reply } from '@/app/request'
import type { Sale } from '@/components/usage/analyticsRecords'

export type { Sale }

/** A product that the game sells for money. `offersFor` decides which teams can buy it. */
export interface Product {
  /** The product id (SKU). It is the same in all stores. */
  id: string
  kind: 'entry' | 'pass' | 'upgrade' | 'addon' | 'single' | 'pack'
  name: string
  /** The current price. Missing until the store or the game has sent it. */
  price?: number
  /** The currency of `price`, if it isn't dollars. */
  currency?: string
  /** The list price in dollars, which doesn't depend on the phone's store. */
  original: number
  /** True if the product isn't on sale. */
  canceled?: boolean
  /** The product's id in the phone's store. Missing if the store doesn't sell it. */
  productId?: string
}

/** Something that the member can choose to buy, with the price that this device shows. */
export interface Offer {
  /** The id that the server uses, such as "100127" or "seasonpass". If there is none, the SKU. */
  id: string
  sku: string
  kind: 'package' | 'addon' | 'trades'
  name: string
  title?: string
  description?: string
  /** The access code that this package gives a team. See `login/access.ts`. */
  code?: string
  /** The number of trades in a pack; 1 for a single trade. */
  count?: number
  /** The price in dollars, or in `currency` if that is set. 0 if it costs no money. */
  price: number
  currency?: string
  /** The price in dollars, which the server needs even if the member pays in another currency. */
  dollars: number
  /** The former price, if it was clearly higher. */
  original?: number
  fantasybucks: number
  /** True for a season pass that the member can buy. */
  isPass?: boolean
}

/** A valid promo code, and the price that it gives to one package. */
export interface Promo {
  code: string
  pkgid: string
  price: number
  fantasybucks: number
}

/** What the member wants to buy, before it becomes an order. */
export interface Choice {
  package?: Offer
  addons?: Offer[]
  /** A pack of trades or single trades. */
  trades?: Offer
  /** The number of single trades. */
  quantity?: number
  promo?: Promo
  /**
   * How the member pays for the trades in a lineup if they buy none now: free, with prepaid trades, or with a trade
   * certificate.
   */
  means?: 'free' | 'prepaid' | 'tradecert'
}

/** What an order is about: trades in a lineup, prepaid trades, an upgrade of a team, or a new team. */
export type OrderKind = 'trades' | 'packs' | 'upgrade' | 'team'

/** The member and the team for whom something is bought in a phone's store. */
export interface Recipient {
  member?: string
  /** Id of the team. Missing if the team is new and has no id yet. */
  team?: string
  /** The e-mail address that a visitor has typed for their new account. */
  email?: string
}

/**
 * A product that was bought in a phone's store. The app keeps it until the game has recorded it and the store has
 * been told.
 */
export interface Purchase extends Recipient {
  /** True if it was bought together with a new team. */
  isForNewTeam?: boolean
  /** Id of a member who has said that they didn't buy this before they signed in. */
  deniedBy?: string
  /**
   * True if the app has asked the member whether a team should get it. From then on, only the member decides, unless it
   * was bought for a certain team.
   */
  isOffered?: boolean
  /** The product id (SKU). */
  id: string
  name: string
  /** The price of one piece in dollars. */
  price: number
  /** How many pieces the store has sold. This may be fewer than the member ordered. */
  quantity: number
  /** Name of the phone's store, such as "Google". */
  source: string
  /** The product's id in the store. */
  productId: string
  /** Payment id of the phone's store. */
  transaction: string
  receipt: string
  /** True if the game has recorded the purchase, so that the member has got the product. */
  recorded?: boolean
  /** True for a test purchase, which costs no money. */
  sandbox?: boolean
}

/** An order as the member confirmed it. Later changes on the screen don't change it. */
export interface Order {
  kind: OrderKind
  member?: string
  /** The e-mail address of the new team's owner. This order may also create their account. */
  email?: string
  team?: string
  /** The way to pay; "Web" means by card. Missing if the order costs no money. */
  store?: string
  /** Everything in the order that costs money. Fantasy Bucks don't count. */
  items: OrderItem[]
  /** The member's choice as request fields, such as the number of trades. */
  fields: Params
  fantasybucks: number
  /** The transaction number. The server records only one order for each number. */
  transaction?: string
}

export interface OrderItem {
  id: string
  /** The item's name, as notices show it. */
  title: string
  quantity: number
}

export interface CheckoutRequest {
  kind: OrderKind
  /** The team for which the member buys. Missing for a new team, which has no id yet. */
  team?: { id: number | string }
  /**
   * Returns what the member has chosen, at the terms that the app knows now. Throws the reason if they can't order it.
   * Runs at the tap on "Pay", and again after everything was loaded anew.
   */
  choice(): Choice
  /**
   * Loads anew what the choice depends on, such as the offers and the lineup. `pay` itself loads the member and the
   * calendar.
   */
  renew?(): Promise<unknown>
  /** The way to pay, which is one of `PaymentService.getAvailable()`. */
  store?: string
  /**
   * True if the member has tapped an offer that is bought at once, without a pay button. If it is free, the app asks
   * them to confirm.
   */
  direct?: boolean
  /** The trades that this order pays for, such as `"Marsh, Alden" for "Pike, Rowan"`. */
  trades?: string[]
  /** The name of a new team, and the account that a visitor opens with it. These are sent but never saved on the device. */
  details?: Params
  /** Asks the game for more fields about the member's account, right before the order is sent. */
  account?(): Promise<Params>
  /**
   * Saves what was paid for, such as the new lineup. Resolves with the sale to confirm. If this fails, the payment is
   * still recorded, and the next try costs nothing.
   */
  deliver?(reply: Receipt, order: Order): Promise<Sale | undefined>
}

/** One try to pay. It begins with the tap on "Pay". */
export interface Attempt extends CheckoutRequest {
  /** What the member had chosen at the tap, at the terms that they saw. */
  wanted: Choice
  /** Address of the screen on which the member has tapped. If they leave it, nothing is charged. */
  address: string
  /** Why the last try was stopped. The member has read it, so it doesn't stop this one. */
  accepted?: string
  /** True once the order was sent to the game. */
  isSent?: boolean
  /**
   * What the member must learn about their money, whatever becomes of this order. For example, that the game has recorded
   * an earlier one.
   */
  aboutPayment?: string
}

/** The server's reply after it has recorded an order. */
export type Receipt = Reply & { sale: Sale }

export interface Outcome {
  /** True if the order has worked. Otherwise the member has canceled it, or has seen a notice. */
  done: boolean
  /** True if the game has refused the order. */
  refused?: boolean
  /** The sale that the game has recorded. It may be set even if the game has refused a part of the order. */
  sale?: Sale
}
