export interface Place {
  postalcode: string
  city: string
  state: string
  country: 'US' | 'CA'
  latitude: number
  longitude: number
  /**
   * How exact the position is, in meters. Only set if it was guessed from the network address instead of a postal
   * code.
   */
  accuracy?: number
}

const marrowby = { city: 'Marrowby', state: 'TX', country: 'US' } as const
const cactusHollow = { city: 'Cactus Hollow', state: 'AZ', country: 'US' } as const
const fernhaven = { city: 'Fernhaven', state: 'WA', country: 'US' } as const
const birchmount = { city: 'Lower Birchmount', state: 'ON', country: 'CA' } as const
const ashburrow = { city: 'Ashburrow', state: 'NY', country: 'US' } as const

/** Invented cities in real states. The first two are less than 100 m apart. */
export const places: Place[] = [
  { postalcode: '75001', ...marrowby, latitude: 32.9604, longitude: -96.8385 },
  { postalcode: '75001-1234', ...marrowby, latitude: 32.9608, longitude: -96.8388 },
  { postalcode: '85001', ...cactusHollow, latitude: 33.4512, longitude: -112.0746 },
  { postalcode: '98101', ...fernhaven, latitude: 47.6101, longitude: -122.3364 },
  { postalcode: 'K1A 0B1', ...birchmount, latitude: 45.4208, longitude: -75.7009 },
  { postalcode: '10101', ...ashburrow, latitude: 40.7648, longitude: -73.9808, accuracy: 25000 },
]
