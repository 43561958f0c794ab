export interface Place {
  postalcode: string
  city: string
  state: string
  country: 'US' | 'CA'
  latitude: number
  longitude: number
  /** Metres; only where the network address gave the place, whatever postal code was typed. */
  accuracy?: number
}

/** Made-up cities under real states. The first two lie less than 100 m apart. */
export const places: Place[] = [
  {
    postalcode: '75001',
    city: 'Marrowby',
    state: 'TX',
    country: 'US',
    latitude: 32.9604,
    longitude: -96.8385,
  },
  {
    postalcode: '75001-1234',
    city: 'Marrowby',
    state: 'TX',
    country: 'US',
    latitude: 32.9608,
    longitude: -96.8388,
  },
  {
    postalcode: '85001',
    city: 'Cactus Hollow',
    state: 'AZ',
    country: 'US',
    latitude: 33.4512,
    longitude: -112.0746,
  },
  {
    postalcode: '98101',
    city: 'Fernhaven',
    state: 'WA',
    country: 'US',
    latitude: 47.6101,
    longitude: -122.3364,
  },
  {
    postalcode: 'K1A 0B1',
    city: 'Lower Birchmount',
    state: 'ON',
    country: 'CA',
    latitude: 45.4208,
    longitude: -75.7009,
  },
  {
    postalcode: '10101',
    city: 'Ashburrow',
    state: 'NY',
    country: 'US',
    latitude: 40.7648,
    longitude: -73.9808,
    accuracy: 25000,
  },
]
