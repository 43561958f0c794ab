/** A page that was shown. Without a `location` it counts as a screen named by its `title`. */
export interface PageView {
  /** A path ("/golf/razevivez/scores/") or a full address. */
  location?: string
  title?: string
  /** The page that led here, when it isn't the one shown before. */
  referrer?: string
  [field: string]: unknown
}

export type EventData = Record<string, unknown>

/** The order confirmation that the game service returns; `trackSale` makes its figures numbers in place. */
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
