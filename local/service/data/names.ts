import { list } from './list'

/** Names that are suggested for new teams. They have 2 to 40 characters. */
export const teamNames = list(`
  Double Eagles, Fore Fathers, The Mulligans, Pin High Club, Sunday Swingers, Rough Company,
  Bunker Mentality, Hole Hearted, Putt Pirouettes, Wedge Issues, Fairway to Heaven, Tee Rex, Birdie Brunch,
  Caddy Corner, The Long Putts, Chip Happens, Green Machines, Par Tee Animals, Irons & Men, Slice & Easy
`)

/**
 * The game refuses these names when it sets up the team. That happens after the payment, so the sale stands and the
 * member tries another name. Without these names, that reply couldn't be tested.
 */
export const refusedNames = ['Free Beer', 'The Commissioner']
