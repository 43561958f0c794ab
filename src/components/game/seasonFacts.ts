import { prices } from './prices'

/** Facts of this season for the texts about the game. The server's own facts count; a test compares the two. */

export interface EntryPackage {
  name: string
  price: number
  /** Certificates that come with the package. Each pays for a whole new lineup. */
  certificates: number
  about: string
}

export const packages: EntryPackage[] = [
  {
    name: 'Complete',
    price: prices.complete,
    certificates: 2,
    about: 'live scores and live standings during play.',
  },
  { name: 'Starter', price: prices.starter, certificates: 1, about: 'scores and standings after each week.' },
  { name: 'Basic', price: 0, certificates: 0, about: 'results of past weeks.' },
]

/** How many teams a member may have. */
export const MOST_TEAMS = 4

/** States whose residents can't sign up, and those whose residents can't play Rada Duzedi. */
export const states = { blocked: ['AZ'], restricted: ['WA'] }

export const REGULAR_WEEKS = 18

/** The tournaments of the season by week. Weeks after the regular ones are playoff rounds. */
export const schedule: [week: number, tournament: string][] = [
  [1, 'Brindlemoor Open'],
  [2, 'Tavenport Classic'],
  [3, 'Ostermere Championship'],
  [4, 'Kestrel Vale Invitational'],
  [5, 'Lorrimer Sands Open'],
  [6, 'Dunmarrow Classic'],
  [7, 'Velder Ridge Open'],
  [7, 'Fennick Lake Classic'],
  [8, 'Marrowby Invitational'],
  [10, 'Pellwick Open'],
  [11, 'Corvane Heights Classic'],
  [12, 'Ansgrave & District Open'],
  [13, 'Thornabel Classic'],
  [14, 'Wexmoor Links Open'],
  [15, 'Harrowdeep Invitational'],
  [16, 'Quellin Bay Classic'],
  [17, 'Stavewell Open'],
  [18, 'Umberlock Championship'],
  [19, 'Gravenholt Playoff'],
  [20, 'Tamberlyn Playoff'],
  [21, 'Qorvanta Final'],
]

/** An example of a lineup, with its earnings at the first tournament. */
export const exampleLineup: [golfer: string, place: string, earnings: number][] = [
  ['Theo Moorhedge', 'tied for 2nd', 720_000],
  ['Alden Marsh', 'tied for 4th', 368_000],
  ['Rory-James Fossick', 'tied for 9th', 216_725],
  ['Ambrose Wickersley', 'tied for 12th', 171_832],
  ['Mikkél Sörvall', 'tied for 19th', 108_152],
  ['Osric Quintrell', 'missed the cut', 0],
]
