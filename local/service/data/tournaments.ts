import { list } from './list'

/** The tournaments in the order of the season. `field` is the number of golfers. */
export const tournaments: [name: string, period: number, field: number][] = [
  ['Brindlemoor Open', 1, 120],
  ['Tavenport Classic', 2, 108],
  ['Ostermere Championship', 3, 126],
  ['Kestrel Vale Invitational', 4, 90],
  ['Lorrimer Sands Open', 5, 114],
  ['Dunmarrow Classic', 6, 105],
  ['Velder Ridge Open', 7, 70],
  ['Fennick Lake Classic', 7, 68],
  ['Marrowby Invitational', 8, 96],
  ['Pellwick Open', 10, 120],
  ['Corvane Heights Classic', 11, 117],
  ['Ansgrave & District Open', 12, 132],
  ['Thornabel Classic', 13, 111],
  ['Wexmoor Links Open', 14, 123],
  ['Harrowdeep Invitational', 15, 87],
  ['Quellin Bay Classic', 16, 102],
  ['Stavewell Open', 17, 118],
  ['Umberlock Championship', 18, 129],
  ['Gravenholt Playoff', 19, 100],
  ['Tamberlyn Playoff', 20, 84],
  ['Qorvanta Final', 21, 70],
]

/** This tournament was canceled. For `WITHOUT_GOLFERS`, the server sends no list of golfers. */
export const CANCELLED = 'Pellwick Open'
export const WITHOUT_GOLFERS = 'Corvane Heights Classic'

/**
 * The weather on the days of all tournaments, one entry for each day. After the last entry, the first one follows
 * again.
 */
export const weather = list(`
  Partly Cloudy, Mostly Cloudy, Overcast, Light Rain, Rain, Heavy Rain, Thunderstorm, Mist, Fog, Haze,
  Breezy, Windy, Dust, Smoke, Ash, Tornado, Hail, Freezing Rain, Light Snow, Snow, Indoors, Sunny, Clear
`)

export const directions = list(`
  North, Northeast, East, Southeast, South, Southwest, West, Northwest
`)
