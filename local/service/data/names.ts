import { list } from './list'

/** Suggestions for a new team, 2 to 40 characters each. */
export const teamNames = list(`
  Double Eagles, Fore Fathers, The Mulligans, Pin High Club, Sunday Swingers, Rough Company,
  Bunker Mentality, Hole Hearted, Putt Pirouettes, Wedge Issues, Fairway to Heaven, Tee Rex, Birdie Brunch,
  Caddy Corner, The Long Putts, Chip Happens, Green Machines, Par Tee Animals, Irons & Men, Slice & Easy
`)

/**
 * Names that the game turns down when it sets up the team, which is after the payment: the sale
 * stands, and the member tries another name with it. The only way to meet that reply without a fault.
 */
export const refusedNames = ['Free Beer', 'The Commissioner']
