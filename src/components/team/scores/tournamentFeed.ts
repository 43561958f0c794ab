import { HOUR, MINUTE } from '@/app/clock/calendar'
import { noteChange, type Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import type { LiveTeam, LiveTournament } from '@/components/live/liveRecord'
import { isBreak, isUnderWay } from '@/components/live/liveTournaments'
import type { ScoredGolfer } from '@/components/live/scoredGolfer'
import { hasEnded, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { Place, TournamentGolfer, TournamentTeam } from './tournamentGolfers'

/** What a screen shows of a tournament. */
export interface Tournament {
  event?: ScheduleEvent
  /** The matchup, home first. */
  teams: TournamentTeam[]
  /** The field. */
  golfers: TournamentGolfer[]
}

/** Writes a live feed into the records on the screen. */
export function followTournament(shown: Tournament, { event, player, teams }: LiveTournament): Changes {
  const changes: Changes = new Map()
  if (event && shown.event) Object.assign(shown.event, event)

  const golfers = new Map(shown.golfers.map((golfer) => [String(golfer.id), golfer]))
  const isPicked = ({ id }: ScoredGolfer) =>
    teams.some(({ roster }) => roster.some(({ playerid }) => sameId(playerid, id)))
  for (const news of player) {
    const golfer = golfers.get(String(news.id))
    if (golfer) followGolfer(golfer, news, changes)
    else if (isPicked(news)) shown.golfers.push(news)
  }

  for (const team of shown.teams) {
    const told = teams.find(({ teamid }) => sameId(teamid, team.id))
    // A lineup of which the feed says nothing stays as it is.
    if (told?.roster.length) team.lineup = followLineup(team.lineup, told)
  }
  return changes
}

const followed = ['total', 'protected', 'headline', 'stats'] as const

function followGolfer(golfer: TournamentGolfer, news: ScoredGolfer, changes: Changes): void {
  // The first points of a golfer aren't marked: at the start of play that would be the whole list.
  if (golfer.total) noteChange(changes, golfer, golfer.total, news.total)
  for (const field of followed) {
    // A row in which nothing is new isn't drawn again.
    if (JSON.stringify(golfer[field]) === JSON.stringify(news[field])) continue
    Object.assign(golfer, { [field]: news[field] })
  }
}

/** Who stays keeps his place; who comes takes that of one who has gone. */
function followLineup(lineup: Place[], { roster }: LiveTeam): Place[] {
  const told = roster.map(({ playerid, status }) => ({ playerid, isCovered: !!status?.protected }))
  const arrived = told.filter((one) => !lineup.some(({ playerid }) => sameId(playerid, one.playerid)))
  const places = lineup.map(
    ({ playerid }) => told.find((one) => sameId(one.playerid, playerid)) ?? arrived.shift(),
  )
  return [...places, ...arrived].map((place) => place ?? { isCovered: false })
}

interface Outlook {
  status?: string
  /** ms until it begins; negative when it should have begun. */
  start: number
  /** By the last answer somebody plays. */
  isLive: boolean
  /** 2 on a low battery, else 1. */
  batteryFactor: number
}

/** Milliseconds to the next look at a tournament; nothing once it is over. */
export function tournamentWait({ status, start, isLive, batteryFactor }: Outlook): number | undefined {
  if (hasEnded(status)) return undefined
  if (isLive) return (MINUTE / 4) * batteryFactor
  if (isUnderWay(status) || isBreak(status)) return 5 * MINUTE * batteryFactor
  return start > 0 ? Math.min(start, HOUR) : MINUTE * batteryFactor
}
