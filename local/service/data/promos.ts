/** A promo code that changes the price of one package. Missing numbers are 0. */
export interface Promo {
  code: string
  type: 'registration' | 'upgrade'
  pkgid: string
  /**
   * Zero is a real price here, so a check for truthiness would mistake a free package for a
   * missing value.
   */
  price: number
  fantasybucks: number
}

/**
 * Look promos up by code: FREEBIE and BUCKS50 share type, package and price 0, and differ only in
 * fantasybucks.
 */
export const promos: Promo[] = [
  { code: 'SPRING10', type: 'registration', pkgid: '100070', price: 9.95, fantasybucks: 0 },
  { code: 'FREEBIE', type: 'registration', pkgid: '100070', price: 0, fantasybucks: 0 },
  { code: 'BUCKS50', type: 'registration', pkgid: '100070', price: 0, fantasybucks: 50 },
  { code: 'UP10', type: 'upgrade', pkgid: '100127', price: 10, fantasybucks: 0 },
  { code: 'UPFREE', type: 'upgrade', pkgid: '100127', price: 0, fantasybucks: 0 },
  { code: 'UPBUCKS', type: 'upgrade', pkgid: '100127', price: 0, fantasybucks: 2500 },
]
