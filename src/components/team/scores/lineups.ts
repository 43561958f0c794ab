import { noteChange, type Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import type { LiveSlot } from '@/components/live/liveRecord'
import { pointsOf, type ScoredGolfer } from '@/components/live/scoredGolfer'
import type { PlayerStatus } from '@/components/player/playerRecord'
import type { MatchupTeam, ScoredSlot } from './boxscoreRecord'

/** A place of the lineups, with what each team of the matchup has there. */
interface LineupRow {
  id: string
  slots: (ScoredSlot | undefined)[]
}

const PLACES = ['B1', 'B2', 'B3', 'B4', 'B5', 'B6']

/** The six places of a matchup; a team alone shows all that it has. None when nobody plays. */
export function lineupRows(teams: MatchupTeam[]): LineupRow[] {
  const [first, second] = teams
  if (!first || !teams.some(({ roster }) => roster?.some(({ player }) => player))) return []
  const places = second ? PLACES : (first.roster ?? []).map(({ id }) => id)
  return places.map((place) => ({
    id: place,
    slots: teams.map(({ roster }) => roster?.find(({ id }) => id === place)),
  }))
}

/** Points of a lineup; who hasn't started counts for nothing. */
export const totalOf = (roster: ScoredSlot[] = []): number =>
  roster.reduce((sum, { total = 0 }) => sum + total, 0)

/** Who plays for a team, as a live feed tells it. */
export const lineupOf = ({ roster = [] }: MatchupTeam): LiveSlot[] =>
  roster.flatMap(({ player }) => (player ? [{ playerid: player.id }] : []))

/**
 * Writes live points into the places of a lineup, each time in the record that is shown. Adds the records
 * whose points have changed. False when the team on the screen has other golfers.
 */
export function followLineup(
  team: MatchupTeam,
  lineup: LiveSlot[],
  golfers: Map<string, ScoredGolfer>,
  isPlayed: boolean,
  changes: Changes,
): boolean {
  const open = new Set((team.roster ??= []))
  const followed: ScoredSlot[] = []
  const follow = (slot: ScoredSlot, golfer?: ScoredGolfer) => {
    open.delete(slot)
    followed.push(slot)
    const before = slot.total
    followGolfer(slot, golfer, isPlayed)
    noteChange(changes, slot, before, slot.total)
  }

  const arrivals = lineup.filter(({ playerid, status }) => {
    const slots = [...open].filter(({ player }) => sameId(player?.id, playerid))
    for (const slot of slots) {
      addStatus(slot, status)
      follow(slot, golfers.get(String(playerid)))
    }
    return playerid && !slots.length
  })

  let fits = true
  for (const { playerid, status } of arrivals) {
    const golfer = golfers.get(String(playerid))
    const [slot] = open
    if (slot && golfer) {
      slot.player = { ...golfer, status: { ...golfer.status, ...status } }
      follow(slot, golfer)
    } else fits &&= !!slot
  }

  const total = team.disqualified ? 0 : totalOf(followed)
  noteChange(changes, team, team.total, total)
  team.total = total
  return fits && ![...open].some(({ player }) => player)
}

/** Key by key: a row in which nothing is new isn't drawn again. */
function addStatus({ player }: ScoredSlot, status?: PlayerStatus): void {
  if (player && status) Object.assign((player.status ??= {}), status)
}

function followGolfer(slot: ScoredSlot, golfer: ScoredGolfer | undefined, isPlayed: boolean): void {
  const { player, total: before } = slot
  addStatus(slot, golfer?.status)
  if (player && golfer?.stats) player.stats = golfer.stats
  const headline = (isPlayed && golfer?.headline) || undefined
  const wasLive = slot.isLive
  slot.isLive = !!headline && /\bRunning\b/.test(headline) && !player?.status?.bye
  slot.headline = headline
  // Who plays has points, if only none.
  const isAtZero = slot.isLive || (wasLive && before === 0)
  slot.total = pointsOf(golfer, !!player?.status?.protected) ?? (isAtZero ? 0 : undefined)
}

/** Nobody plays: what was said of the golfers' play no longer holds. */
export function endPlay(teams: MatchupTeam[]): void {
  for (const slot of teams.flatMap(({ roster = [] }) => roster)) {
    slot.isLive = false
    slot.headline = undefined
  }
}
