import type { Sold } from '../local/phone/store'

/** A purchase that the member has paid for in Google's store, but that the game hasn't recorded yet. */
export const unrecordedPurchase = (product: string): Sold => ({
  product,
  charge: 'GPA.1',
  receipt: 'token-1',
  quantity: 1,
  canceled: false,
  state: 'paid',
})
