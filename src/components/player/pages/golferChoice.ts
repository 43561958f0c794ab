import type { Player } from '@/components/player/playerRecord'

type Id = number | string

/**
 * Lets the member pick a golfer for a place in a lineup. Each kind of lineup provides its own object: trades as well
 * as sign-up. Use getters, so that buttons appear and disappear when the lineup changes. Without this object, lists
 * and pages only show golfers.
 */
export interface GolferChoice {
  /** The id of the place, such as "B3". */
  readonly slot: Id
  /** The title of the list, such as "Available: $14.8". */
  readonly title: string
  /** Id of the golfer who has this place now. */
  readonly selected?: Id
  /**
   * How far the member scrolled the last list, in px, even if it was for another place. The list for an empty place
   * opens there.
   */
  readonly scrolled?: number
  noteScrolled?(top: number): void
  /**
   * True if the list and the golfer's page may offer to pick this golfer. The search doesn't check this: it offers
   * everyone, and the server decides.
   */
  canPick(golfer: Player): boolean
  /**
   * Puts the golfer into the place. Returns the address to open next, or `undefined` to stay here. Throws if the
   * golfer can't be picked.
   */
  pick(golfer: Player): string | void | Promise<string | void>
  /** Loads the lineup again. */
  refresh?(): Promise<void>
  /** The address of the list of golfers for this place. */
  readonly list: string
  /**
   * The address of a golfer's page. `isFound` is true if it is opened from the search, which works on every screen.
   */
  pageOf(golfer: Player, isFound: boolean): string
  /** Where the back arrow leads if no other screen was open before the list. */
  readonly back: string
  /** The beginning of the addresses that are reported as page views, such as "/register/player/". */
  readonly trackPath: string
  /** True if the team isn't in the game yet. The golfer's page then shows no live scores. */
  readonly isNewTeam?: boolean
}

/** The address of a golfer's page. */
export const pageOf = (golfer: Player, choice?: GolferChoice, isFound = false): string =>
  choice ? choice.pageOf(golfer, isFound) : `/member/players/player/${encodeURIComponent(golfer.id)}/news`

/** The address that is reported as a page view for the list and the search. */
export const listPath = (choice?: GolferChoice): string =>
  choice ? `${choice.trackPath}${choice.slot}/` : '/player/'
