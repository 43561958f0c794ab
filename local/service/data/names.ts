import { list } from './list'

/** Names that the server suggests for new teams. They have 2 to 40 characters. */
export const teamNames = list(`
  Double Eagles, Fore Fathers, The Mulligans, Pin High Club, Sunday Swingers, Rough Company,
  Bunker Mentality, Hole Hearted, Putt Pirouettes, Wedge Issues, Fairway to Heaven, Tee Rex, Birdie Brunch,
  Caddy Corner, The Long Putts, Chip Happens, Green Machines, Par Tee Animals, Irons & Men, Slice & Easy
`)

/**
 * Team names that the game refuses, but only after the payment. The member then tries again with another name. Tests
 * need this reply.
 */
export const refusedNames = ['Free Beer', 'The Commissioner']
