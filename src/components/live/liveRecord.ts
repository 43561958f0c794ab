import { figure, isRecord, list, sameId } from '@/app/readers'
import { ServiceError, type Reply } from '@/app/request'
import { readStatus, type PlayerStatus } from '@/components/player/playerRecord'
import { readTournament, type ScheduleEvent } from '@/components/player/scheduleEvent'
import { pointsOf, readScoredGolfer, type ScoredGolfer } from './scoredGolfer'

type Id = number | string

/** A matchup while its period is played. */
export interface LiveFeed {
  /** The period asked for: an answer about another one is refused. */
  week: number
  /** Tournaments that are played now, or were until a moment ago; none between the days. */
  event: ScheduleEvent[]
  /** At least the golfers of the lineups in `teams`. */
  player: ScoredGolfer[]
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

interface LiveTotal {
  teamid: Id
  /** Absent until one of the golfers has started. */
  total?: number
}

interface FeedContext {
  week: number
  /** A playoff round has salaries of its own. */
  inPlayoffs: boolean
  /** Where the pictures of the golfers lie. */
  photos: string
}

type Fields = Record<string, unknown>

/** Points of another period must not pass for those of this one. */
export function fitsWeek({ week }: Reply, asked: number): void {
  if (week && !sameId(week, asked)) throw new ServiceError('No live stats available.')
}

export function readFeed(reply: Reply, context: FeedContext): LiveFeed {
  fitsWeek(reply, context.week)
  const player = records(reply.player).flatMap((data) => readGolfer(data, context))
  return {
    week: context.week,
    event: records(reply.event).map(readTournament),
    player,
    // Without its golfers' points a lineup would count for nothing.
    teams: player.length ? records(reply.teams).flatMap(readTeam) : [],
    scoreboard: records(reply.scoreboard).map(({ teamid, total }) => ({
      teamid: teamid as Id,
      total: figure(total),
    })),
    arrived: Date.now(),
    isOld: false,
  }
}

const records = (value: unknown): Fields[] => list<unknown>(value).filter(isRecord)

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

/** The feeds have names of their own for what every golfer has. */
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

/** A team's points as its golfers have them now; nothing until one has started. */
export function liveTotal({ player, teams }: LiveFeed, team?: Id): number | undefined {
  const own = teams.find(({ teamid }) => sameId(teamid, team))
  if (!own || own.disqualified) return undefined
  const points = own.roster.flatMap(({ playerid, status }) => {
    const golfer = player.find(({ id }) => sameId(id, playerid))
    return pointsOf(golfer, !!status?.protected) ?? []
  })
  return points.length ? points.reduce((sum, one) => sum + one) : undefined
}

/** Unlike every other flag: "yes" is one, "T" isn't. */
export const isDisqualified = (value: unknown): boolean => /^(true|y|1)/i.test(String(value ?? ''))
