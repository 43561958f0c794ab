/** This season's list prices in dollars. The server decides what a member pays; a test compares the two. */
export const prices = {
  complete: 19.95,
  starter: 9.95,
  seasonPass: 49.95,
  upgrade: 20,
  benchsafe: 10,
  singleTrade: 3,
}

/** Number of trades, and the price in dollars. */
export const tradePacks: [trades: number, price: number][] = [
  [10, 25],
  [20, 40],
  [50, 90],
  [100, 175],
]

/** Number of trades, and the price in Fantasy Bucks. */
export const bucksPacks: [trades: number, bucks: number][] = [
  [10, 3200],
  [20, 6000],
]
