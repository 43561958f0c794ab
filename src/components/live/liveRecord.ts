import { figure, records, sameId } from '@/app/readers'
import { ServiceError, type Reply } from '@/app/request'
import { readStatus, type PlayerStatus } from '@/components/player/playerRecord'
import { readTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import { pointsOf, readScoredGolfer, type ScoredGolfer } from './scoredGolfer'

type Id = number | string

/** A matchup while its period is played. */
export interface LiveFeed {
  /** The requested period. A reply about another one is refused. */
  week: number
  /** Tournaments in play, or just over; empty between the days of play. */
  event: ScheduleEvent[]
  /** Includes all golfers of the lineups in `teams`. */
  player: ScoredGolfer[]
  /** The teams of the matchup. A team without a lineup in the reply is left out: keep the lineup on the screen. */
  teams: LiveTeam[]
  /** Every team of the league. */
  scoreboard: LiveTotal[]
  /** When the reply came from the server, in ms on the device's clock. */
  arrived: number
  /** The server can't be reached, so this is a stored copy: don't show it as live. */
  isOld: boolean
}

/** A live feed that is reduced to one tournament and its golfers. */
export interface LiveTournament extends Omit<LiveFeed, 'event'> {
  event?: ScheduleEvent
}

export interface LiveTeam {
  teamid: Id
  disqualified: boolean
  roster: LiveSlot[]
}

/** A golfer in a lineup. The feed doesn't tell the golfer's position in it. */
export interface LiveSlot {
  playerid: Id
  /** "protected": Benchsafe covers the golfer in this lineup. */
  status?: PlayerStatus
}

interface LiveTotal {
  teamid: Id
  /** Absent until one of the team's golfers has started. */
  total?: number
}

interface FeedContext {
  week: number
  /** Golfers have other salaries in the playoffs. */
  inPlayoffs: boolean
  /** Folder with the golfers' photos. */
  photos: string
}

type Fields = Record<string, unknown>

/** Throws when a reply is about another period than the requested one. */
export function checkWeek({ week }: Reply, asked: number): void {
  if (week && !sameId(week, asked)) throw new ServiceError('No live stats available.')
}

export function readFeed(reply: Reply, context: FeedContext): LiveFeed {
  checkWeek(reply, context.week)
  const player = records(reply.player).flatMap((data) => readGolfer(data, context))
  return {
    week: context.week,
    event: records(reply.event).map(readTournament),
    player,
    // Without the golfers' points, every lineup would show 0.
    teams: player.length ? records(reply.teams).flatMap(readTeam) : [],
    scoreboard: records(reply.scoreboard).map(({ teamid, total }) => ({
      teamid: teamid as Id,
      total: figure(total),
    })),
    arrived: Date.now(),
    isOld: false,
  }
}

const readTeam = ({ teamid, disqualified, roster }: Fields): LiveTeam[] =>
  roster
    ? [
        {
          teamid: teamid as Id,
          disqualified: isDisqualified(disqualified),
          roster: records(roster).map(({ playerid, status }) => ({
            playerid: playerid as Id,
            status: readStatus(status),
          })),
        },
      ]
    : []

/** The live feed names a golfer's fields differently from other replies. */
function readGolfer(data: Fields, { inPlayoffs, photos }: FeedContext): ScoredGolfer[] {
  const { RPPLAYERID: id, NAME: name, POSITION: position, TEAMNAME: team, HEADLINE: headline } = data
  const { total, protected: covered, status, stats, option, detail } = data
  if (!id) return []
  const salary = salaryOf(records(option), inPlayoffs)
  const photo = photoOf(records(detail))
  return [
    readScoredGolfer({
      id,
      name,
      position,
      team,
      headline,
      total,
      protected: covered,
      status,
      stats,
      salary,
      photo: photo && photos + photo,
    }),
  ]
}

function salaryOf(options: Fields[], inPlayoffs: boolean): number | undefined {
  const salaries = options.filter(({ name, value }) => /\bSalary\b/.test(String(name)) && figure(value)! > 0)
  const wanted = inPlayoffs ? 'Playoff Salary' : 'Salary'
  return figure((salaries.findLast(({ name }) => name === wanted) ?? salaries[0])?.value)
}

function photoOf(details: Fields[]): string | undefined {
  const photos = details.filter(({ NAME, VALUE }) => NAME === 'Photo' && VALUE)
  const small = photos.findLast(({ SOURCE }) => SOURCE === 'SportsDirect')
  const thumb = photos.find(({ SOURCE }) => SOURCE === 'XMLTeam')
  return small ? `small/${small.VALUE}` : thumb && `thumb/${thumb.VALUE}`
}

/** A team's points, summed up from its golfers; undefined until one of them has started. */
export function liveTotal({ player, teams }: LiveFeed, team?: Id): number | undefined {
  const own = teams.find(({ teamid }) => sameId(teamid, team))
  if (!own || own.disqualified) return undefined
  const points = own.roster.flatMap(({ playerid, status }) => {
    const golfer = player.find(({ id }) => sameId(id, playerid))
    return pointsOf(golfer, !!status?.protected) ?? []
  })
  return points.length ? points.reduce((sum, one) => sum + one) : undefined
}

/** This flag is read unlike all others: "yes" is true, "T" isn't. */
export const isDisqualified = (value: unknown): boolean => /^(true|y|1)/i.test(String(value ?? ''))
