import type { Member } from '@/components/login/memberRecord'
import type { EventData } from '@/components/usage/analyticsRecords'

/** Records on their way out: complete addresses, figures as numbers. */
export interface ShownPage {
  address: string
  /** The page's fields, named "page_<field>". */
  parameters: Record<string, string>
}

export interface ShownScreen {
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
  /** The store's number of the product, or else the game's. */
  sku: string | number
  name?: string
  category?: string
  price: number
  quantity: number
}

/** One way to the analytics service. */
export interface Tracker {
  setUserId(id: string): void
  page(page: ShownPage): void
  screen(screen: ShownScreen): void
  event(name: string, data: EventData): void
  sale(order: Order): void
  error(message: string, fatal: boolean): void
}

/** What a tracker is told about the app and its member when it starts. */
export interface TrackerFacts {
  appname: string
  id: string
  version: string
  baseUrl: string
  installer: string
  inApp: boolean
  debug: boolean
  getMember(): Member | undefined
  /** The app's own place on the web site, and its title there. */
  home: { path: string; title: string }
  /** The id that a tracker gave this device: it keeps it across launches, without cookies. */
  clientId(tracker: string): string | undefined
  keepClientId(tracker: string, id: string): void
}
