import type { StatLine } from './periodStats'

/** For how many ms live points stay right. */
export const LIVE = 15_000

/** A tournament as the live feeds tell of it. `readTournament` makes a `ScheduleEvent` of it. */
export interface LiveEvent {
  EVENT_ID?: number | string
  /** The tournament's name. */
  LOCATION?: string
  STATUS?: string
  START_DATE?: string
  EVENT_TYPE?: string
  FIELD_TYPE?: string
  weather?: unknown
  /** Whom the tournament concerns, in the feed of a matchup. */
  team?: unknown
  [field: string]: unknown
}

/** A golfer's points while they change. */
export interface LivePlayer {
  RPPLAYERID: number | string
  NAME?: string
  /** "T2: Running, -9 thru 12" */
  HEADLINE?: string
  /** "" and "-" mean none yet. */
  total?: number | string
  /** Counts in place of `total` on a place that Benchsafe covers. */
  protected?: number | string
  /** As the server writes it: see `readStatus`. */
  status?: unknown
  stats?: StatLine[]
  [field: string]: unknown
}
