import type { StatLine } from '@/components/player/periodStats'
import type { Player, PlayerStatus } from '@/components/player/playerRecord'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'

type Id = number | string

/** A matchup while its period is played. */
export interface LiveFeed {
  /** The period asked for: an answer about another one is refused. */
  week: number
  /** Tournaments that are played now, or were until a moment ago; none between the days. */
  event: ScheduleEvent[]
  /** At least the golfers of the lineups in `teams`. */
  player: LiveGolfer[]
  /** The teams of the matchup. One whose lineup didn't come is left out: keep what is shown of it. */
  teams: LiveTeam[]
  /** Every team of the league. */
  scoreboard: LiveTotal[]
  /** When the server told it, in ms on the device's clock. */
  arrived: number
  /** The server can't be reached: this is how things stood at `arrived`. Show nothing of it as live. */
  isOld: boolean
}

/** One tournament, with the golfers who play in it and the same matchup. */
export interface LiveTournament extends Omit<LiveFeed, 'event'> {
  event?: ScheduleEvent
}

/** A golfer as everywhere, with points that change. */
export interface LiveGolfer extends Player {
  /** Absent until he has started; 0 is a total. */
  total?: number
  /** Counts in place of `total` where Benchsafe covers him: see `livePoints`. */
  protected?: number
  stats?: StatLine[]
}

export interface LiveTeam {
  teamid: Id
  disqualified: boolean
  roster: LiveSlot[]
}

/** A golfer of a lineup. The feed doesn't tell his place. */
export interface LiveSlot {
  playerid: Id
  /** "protected": Benchsafe covers him in this lineup. */
  status?: PlayerStatus
}

export interface LiveTotal {
  teamid: Id
  /** Absent until one of the golfers has started. */
  total?: number
}

/** What a golfer brings a team; nothing until he has started. */
export const livePoints = (golfer: LiveGolfer | undefined, isCovered: boolean): number | undefined =>
  (isCovered ? golfer?.protected : undefined) ?? golfer?.total
