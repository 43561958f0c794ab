import type { Marked } from '@/app/markChanged'
import { count, figure, idOf, isRecord, list, withFigures } from '@/app/readers'
import type { Reply } from '@/app/request'
import { isDisqualified } from '@/components/live/liveRecord'
import { readScoredGolfer, type ScoredGolfer } from '@/components/live/scoredGolfer'
import { readStatus, type PlayerStatus } from '@/components/player/playerRecord'
import type { Slot } from '@/components/team/lineupRecord'

type Id = number | string

/** The matchup of a period, and the league. `boxscore` is absent while there is no matchup yet. */
export interface BoxscoreReport {
  boxscore?: Boxscore
  league?: League
  /** When the reply came from the server, in ms on the device's clock. Old copies are used while the network fails. */
  arrived: number
  /** The age of the points, if the lineup in the report is newer. */
  pointsAt?: number
}

export interface Boxscore {
  /** An earlier period than the requested one while the server has no report on that. */
  week?: number
  /** Playoff round, 0 in the regular season; may be absent. */
  playoffs?: number
  /** The home team first. A single team if it has no opponent, as in the playoffs. */
  team: MatchupTeam[]
}

/** A team of the matchup with its lineup. */
export interface MatchupTeam extends ScoredTeam {
  /** Absent when the reply has no lineup, which isn't the same as an empty one. */
  roster?: ScoredSlot[]
}

/** A place in a lineup, with its points. */
export interface ScoredSlot extends Slot, Marked {
  player?: ScoredGolfer
  /** Absent until the golfer has started; 0 is a total. */
  total?: number
  /** "protected": Benchsafe covers the place. */
  status?: PlayerStatus
  /** Set by the screen that follows the matchup: the golfer is on the course. */
  isLive?: boolean
  /** Set by that screen, too: "T2: Running, -9 thru 12". */
  headline?: string
}

/** All teams of the league, with their opponents in the period. */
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
  /** Names of the owner. */
  first?: string
  last?: string
  leagueid?: Id
  /** Points of the period; absent until one of the golfers has started. */
  total?: number
  disqualified: boolean
  /** A short text that is shown in brackets after the name. */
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
  team: records(team).map(({ roster, ...data }) => ({
    ...readTeam(data),
    ...(roster ? { roster: records(roster).map(readSlot) } : {}),
  })),
})

const readLeague = ({ name, week, teams }: Fields): League => ({
  name: name as string,
  week: count(week) || undefined,
  teams: records(teams).map((data): LeagueTeam => ({ ...readTeam(data), opponent: idOf(data.opponent) })),
})

/** The server sends a list of one as a record. Records without an id can't be shown. */
const records = (value: unknown): Fields[] =>
  list<unknown>(value)
    .filter(isRecord)
    .filter(({ id }) => id)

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
