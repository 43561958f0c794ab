import { HOUR, MINUTE } from '@/app/clock/calendar'
import { noteChange, type Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import type { LiveTeam, LiveTournament } from '@/components/live/liveRecord'
import { isBreak, isUnderWay } from '@/components/live/liveTournaments'
import type { ScoredGolfer } from '@/components/live/scoredGolfer'
import { hasEnded, type ScheduleEvent } from '@/components/player/scheduleEvent'
import type { Place, TournamentGolfer, TournamentTeam } from './tournamentGolfers'

/** The data of a tournament screen. */
export interface Tournament {
  event?: ScheduleEvent
  /** The teams of the member's matchup. The home team comes first. */
  teams: TournamentTeam[]
  /** All golfers of the tournament. */
  golfers: TournamentGolfer[]
}

/** Writes a live feed into the tournament on the screen. */
export function followTournament(shown: Tournament, { event, player, teams }: LiveTournament): Changes {
  const changes: Changes = new Map()
  if (event && shown.event) Object.assign(shown.event, event)

  const golfers = new Map(shown.golfers.map((golfer) => [String(golfer.id), golfer]))
  const isPicked = ({ id }: ScoredGolfer) =>
    teams.some(({ roster }) => roster.some(({ playerid }) => sameId(playerid, id)))
  for (const latest of player) {
    const golfer = golfers.get(String(latest.id))
    if (golfer) followGolfer(golfer, latest, changes)
    else if (isPicked(latest)) shown.golfers.push(latest)
  }

  for (const team of shown.teams) {
    const live = teams.find(({ teamid }) => sameId(teamid, team.id))
    // If the feed has no lineup, keep the one on the screen.
    if (live?.roster.length) team.lineup = followLineup(team.lineup, live)
  }
  return changes
}

const followed = ['total', 'protected', 'headline', 'stats'] as const

function followGolfer(golfer: TournamentGolfer, latest: ScoredGolfer, changes: Changes): void {
  // Don't mark a golfer's first points. When play starts, the whole list would be marked.
  if (golfer.total) noteChange(changes, golfer, golfer.total, latest.total)
  for (const field of followed) {
    // Skip unchanged fields, so that Vue doesn't draw their rows again.
    if (JSON.stringify(golfer[field]) === JSON.stringify(latest[field])) continue
    Object.assign(golfer, { [field]: latest[field] })
  }
}

/**
 * Updates a lineup from the feed. Golfers who stay keep their places; new golfers take the places of those who left.
 */
function followLineup(lineup: Place[], { roster }: LiveTeam): Place[] {
  const picks = roster.map(({ playerid, status }) => ({ playerid, isCovered: !!status?.protected }))
  const arrived = picks.filter((one) => !lineup.some(({ playerid }) => sameId(playerid, one.playerid)))
  const places = lineup.map(
    ({ playerid }) => picks.find((one) => sameId(one.playerid, playerid)) ?? arrived.shift(),
  )
  return [...places, ...arrived].map((place) => place ?? { isCovered: false })
}

interface State {
  status?: string
  /** ms until the tournament starts; negative if it should have started already. */
  start: number
  /** True if golfers were on the course at the last check. */
  isLive: boolean
  /** Waits are multiplied by this: 2 on a low battery, else 1. */
  batteryFactor: number
}

/** Milliseconds until the next check of a tournament; undefined once it is over. */
export function tournamentWait({ status, start, isLive, batteryFactor }: State): number | undefined {
  if (hasEnded(status)) return undefined
  if (isLive) return (MINUTE / 4) * batteryFactor
  if (isUnderWay(status) || isBreak(status)) return 5 * MINUTE * batteryFactor
  return start > 0 ? Math.min(start, HOUR) : MINUTE * batteryFactor
}
