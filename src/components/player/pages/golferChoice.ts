import type { Player } from '@/components/player/playerRecord'

type Id = number | string

/**
 * A place in a lineup for which a golfer is being chosen. Whoever owns the lineup provides it, with getters, so that
 * buttons appear and disappear as the lineup changes. Lists and pages without a choice only show golfers.
 */
export interface GolferChoice {
  /** The place's id: "B3". */
  readonly slot: Id
  /** Title of the list: "Available: $14.8". */
  readonly title: string
  /** The golfer who has the place now. */
  readonly selected?: Id
  /** How far a list was scrolled last, in px, whichever place it was for. The list of an empty place opens there. */
  readonly scrolled?: number
  noteScrolled?(top: number): void
  /**
   * Whether the list and the golfer's page offer to pick this golfer. The search always offers it and lets the server
   * decide.
   */
  canPick(golfer: Player): boolean
  /**
   * Puts the golfer into the place. Returns the address to open next, or `undefined` to stay. Throws when the golfer
   * can't be picked.
   */
  pick(golfer: Player): string | void | Promise<string | void>
  /** Loads the lineup again. */
  refresh?(): Promise<void>
  /** Address of the list of golfers for this place. */
  readonly list: string
  /** Address of a golfer's page. `isFound`: opened from the search, which can be above any screen. */
  pageOf(golfer: Player, isFound: boolean): string
  /** Where Back leads when the list was opened first. */
  readonly back: string
  /** Usage records of the place begin with this path: "/register/player/". */
  readonly trackPath: string
  /** The team isn't playing yet, so the golfer's page doesn't follow live scores. */
  readonly isNewTeam?: boolean
}

/** Address of a golfer's page. */
export const pageOf = (golfer: Player, choice?: GolferChoice, isFound = false): string =>
  choice ? choice.pageOf(golfer, isFound) : `/member/players/player/${encodeURIComponent(golfer.id)}/news`

/** Path for usage records of the list and the search. */
export const listPath = (choice?: GolferChoice): string =>
  choice ? `${choice.trackPath}${choice.slot}/` : '/player/'
