/** A page view. Without a `location` it is recorded as a screen named `title`. */
export interface PageView {
  /** A path ("/golf/razevivez/scores/") or a full address. */
  location?: string
  title?: string
  /** The page that led here, if it isn't the previous one. */
  referrer?: string
  [field: string]: unknown
}

export type EventData = Record<string, unknown>

/** The order confirmation from the server. `trackSale` converts its amounts to numbers in place. */
export interface Sale {
  id: string | number
  total?: number | string
  promo?: string
  items?: SaleItem | SaleItem[]
  [field: string]: unknown
}

export interface SaleItem {
  id?: string | number
  sku?: string
  name?: string
  /** "Group: name", or a plain category. */
  category?: string
  price?: number | string
  quantity?: number | string
  [field: string]: unknown
}
