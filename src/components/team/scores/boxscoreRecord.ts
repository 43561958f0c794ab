import type { Marked } from '@/app/markChanged'
import { count, figure, idOf, isRecord, list, withFigures } from '@/app/readers'
import type { Reply } from '@/app/request'
import { isDisqualified } from '@/components/live/liveRecord'
import { readScoredGolfer, type ScoredGolfer } from '@/components/live/scoredGolfer'
import { readStatus, type PlayerStatus } from '@/components/player/playerRecord'
import type { Slot } from '@/components/team/lineupRecord'

type Id = number | string

/** What the server tells of a period's matchup; without `boxscore` there is none yet. */
export interface BoxscoreReport {
  boxscore?: Boxscore
  league?: League
  /** When the server told it, in ms on the device's clock: an old one serves while the network fails. */
  arrived: number
  /** Set where a lineup in it was told later than the points. */
  pointsAt?: number
}

export interface Boxscore {
  /** An earlier period than the one asked for while its report isn't built. */
  week?: number
  /** Playoff round, 0 in the regular season; absent when the server doesn't tell. */
  playoffs?: number
  /** Home first. One team when it has no opponent, as in the playoffs. */
  team: MatchupTeam[]
}

/** A team of the matchup with its lineup. */
export interface MatchupTeam extends ScoredTeam {
  /** Absent when the lineup didn't come: that isn't an empty one. */
  roster?: ScoredSlot[]
}

/** A place in a lineup, and what it brings the team. */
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

/** All teams of the league, each with its opponent of the period. */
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
  /** A short text for brackets behind the name. */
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

/** A list of one may come bare; what has no id can't be shown. */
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
