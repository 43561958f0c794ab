import type { Player } from '@/components/player/playerRecord'

type Id = number | string

/**
 * A place in a lineup that is to be filled, as far as the lists and pages of golfers have to know. The area with the
 * lineup makes it, from getters: buttons come and go with what these read. Without one, golfers are only looked at.
 */
export interface GolferChoice {
  /** The place's id: "B3". */
  readonly slot: Id
  /** Title of the list: "Available: $14.8". */
  readonly title: string
  /** Who is there now. */
  readonly selected?: Id
  /** Offers the list and the golfer's page to pick this one now? The search always does: the server decides. */
  canPick(golfer: Player): boolean
  /** Puts him there. Gives the address to go on to, or nothing to stay; fails when he can't come. */
  pick(golfer: Player): string | void | Promise<string | void>
  /** Address of the golfers for this place. */
  readonly list: string
  /** Address of a golfer's page. `isFound`: the search asks, which may lie over any screen of the place. */
  pageOf(golfer: Player, isFound: boolean): string
  /** Where the way back leads from a list that was opened directly. */
  readonly back: string
  /** Page views of the place and its golfers begin with it, behind the game's own path: "/register/player/". */
  readonly trackPath: string
  /** The lineup belongs to a team that doesn't play yet: his page follows nothing live. */
  readonly isNewTeam?: boolean
}

/** Address of a golfer's page. */
export const pageOf = (golfer: Player, choice?: GolferChoice, isFound = false): string =>
  choice ? choice.pageOf(golfer, isFound) : `/member/players/player/${encodeURIComponent(golfer.id)}/news`

/** Page views of the list and the search, behind the game's own path. */
export const listPath = (choice?: GolferChoice): string =>
  choice ? `${choice.trackPath}${choice.slot}/` : '/player/'
