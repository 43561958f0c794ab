import type { Marked } from '@/app/markChanged'
import { count, figure, idOf, isRecord, records, withFigures } from '@/app/readers'
import type { Reply } from '@/app/request'
import { isDisqualified } from '@/components/live/liveRecord'
import { readScoredGolfer, type ScoredGolfer } from '@/components/live/scoredGolfer'
import { readStatus, type PlayerStatus } from '@/components/player/playerRecord'
import type { Slot } from '@/components/team/lineupRecord'

type Id = number | string

/** A matchup and its league, as the server reports them. `boxscore` is missing if there is no matchup yet. */
export interface BoxscoreReport {
  boxscore?: Boxscore
  league?: League
  /**
   * When the server's reply arrived, in ms on the device's clock. While the server can't be reached, this may be long
   * ago.
   */
  arrived: number
  /** When the points arrived. Only set if the lineup is newer than the points. */
  pointsAt?: number
}

export interface Boxscore {
  /** The week or playoff round. The server sends an earlier one if the requested report doesn't exist yet. */
  week?: number
  /** Number of the playoff round; 0 or missing in the regular season. */
  playoffs?: number
  /** The home team comes first. In the playoffs there is only one team. */
  team: MatchupTeam[]
}

/** A team of the matchup with its lineup. */
export interface MatchupTeam extends ScoredTeam {
  /** Missing if the reply has no lineup. An empty list means that the team has no golfers. */
  roster?: ScoredSlot[]
}

/** A place in a lineup, with its points. */
export interface ScoredSlot extends Slot, Marked {
  player?: ScoredGolfer
  /** The golfer's points. Missing until the golfer has started; 0 means that they have no points yet. */
  total?: number
  /** Contains `protected` if Benchsafe covers this place. */
  status?: PlayerStatus
  /** True while the golfer is on the course. The screen sets this from the live feed. */
  isLive?: boolean
  /** The golfer's state in the tournament, such as "T2: Running, -9 thru 12". Also from the live feed. */
  headline?: string
}

/** All teams of the league, with their opponents in this period. */
export interface League {
  name?: string
  week?: number
  teams: LeagueTeam[]
}

export interface LeagueTeam extends ScoredTeam {
  opponent?: Id
}

export interface ScoredTeam extends Marked {
  id: Id
  name: string
  /** First and last name of the team's owner. */
  first?: string
  last?: string
  leagueid?: Id
  /** Points in this period. Missing until one of the team's golfers has started. */
  total?: number
  disqualified: boolean
  /** A short text that is shown in brackets after the team's name. */
  status?: string
  wins?: number
  losses?: number
  ties?: number
  /** "W2" after two wins in a row. */
  streak?: string
  rank?: number
  divrank?: number
  playoffid?: Id
}

type Fields = Record<string, unknown>

export function readBoxscore({ boxscore, league }: Reply): BoxscoreReport {
  return {
    ...(isRecord(boxscore) && boxscore.team ? { boxscore: readMatchup(boxscore) } : {}),
    ...(isRecord(league) && { league: readLeague(league) }),
    arrived: Date.now(),
  }
}

const readMatchup = ({ week, playoffs, team }: Fields): Boxscore => ({
  week: count(week) || undefined,
  playoffs: figure(playoffs),
  team: readRecords(team).map(({ roster, ...data }) => ({
    ...readTeam(data),
    ...(roster ? { roster: readRecords(roster).map(readSlot) } : {}),
  })),
})

const readLeague = ({ name, week, teams }: Fields): League => ({
  name: name as string,
  week: count(week) || undefined,
  teams: readRecords(teams).map((data): LeagueTeam => ({ ...readTeam(data), opponent: idOf(data.opponent) })),
})

/**
 * Reads a list of records. If there is only one, the server sends it without a list. Records without an id are
 * dropped.
 */
const readRecords = (value: unknown): Fields[] => records(value).filter(({ id }) => id)

function readTeam(data: Fields): ScoredTeam {
  const team = withFigures(data, 'total', 'wins', 'losses', 'ties', 'rank', 'divrank')
  return { ...(team as unknown as ScoredTeam), disqualified: isDisqualified(data.disqualified) }
}

function readSlot({ player, status, ...data }: Fields): ScoredSlot {
  const slot = withFigures(data, 'total') as ScoredSlot
  return {
    ...slot,
    ...(status ? { status: readStatus(status) } : {}),
    ...(isRecord(player) && player.id ? { player: readScoredGolfer(player) } : {}),
  }
}
