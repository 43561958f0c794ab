import type { Member } from '@/components/login/memberRecord'
import type { EventData } from '@/components/usage/analyticsRecords'

/** A page view as it is sent, with the page's complete address. */
export interface ViewedPage {
  address: string
  /** The page's fields, named "page_<field>". */
  parameters: Record<string, string>
}

export interface ViewedScreen {
  name: string
  /** The screen's fields, named "screen_<field>". */
  parameters: Record<string, string>
}

export interface Order {
  id: string | number
  total: number
  promo?: string
  items: OrderItem[]
}

export interface OrderItem {
  /** The store's product id, or else the game's. */
  sku: string | number
  name?: string
  category?: string
  price: number
  quantity: number
}

/** A connection to the analytics service. */
export interface Tracker {
  /** Null means that nobody is signed in. */
  setUserId(id: string | null): void
  page(page: ViewedPage): void
  screen(screen: ViewedScreen): void
  event(name: string, data: EventData): void
  sale(order: Order): void
  error(message: string, fatal: boolean): void
}

/** Facts about the app and the member that a tracker gets when it starts. */
export interface TrackerFacts {
  appname: string
  id: string
  version: string
  baseUrl: string
  installer: string
  inApp: boolean
  debug: boolean
  getMember(): Member | undefined
  /** The app's path on the web site and that page's title. */
  home: { path: string; title: string }
  /** The device id that a tracker assigned earlier. It is kept between launches without cookies. */
  clientId(tracker: string): string | undefined
  keepClientId(tracker: string, id: string): void
}
