import { noteChange, type Changes } from '@/app/markChanged'
import { sameId } from '@/app/readers'
import type { LiveSlot } from '@/components/live/liveRecord'
import { pointsOf, type ScoredGolfer } from '@/components/live/scoredGolfer'
import type { PlayerStatus } from '@/components/player/playerRecord'
import type { MatchupTeam, ScoredSlot } from './boxscoreRecord'

/** A row of the screen: the golfers that both teams have in the same place. */
interface LineupRow {
  id: string
  slots: (ScoredSlot | undefined)[]
}

const PLACES = ['B1', 'B2', 'B3', 'B4', 'B5', 'B6']

/**
 * Returns a row for each of the six places of a matchup, or for each place of a single team. Returns no rows if there
 * are no golfers.
 */
export function lineupRows(teams: MatchupTeam[]): LineupRow[] {
  const [first, second] = teams
  if (!first || !teams.some(({ roster }) => roster?.some(({ player }) => player))) return []
  const places = second ? PLACES : (first.roster ?? []).map(({ id }) => id)
  return places.map((place) => ({
    id: place,
    slots: teams.map(({ roster }) => roster?.find(({ id }) => id === place)),
  }))
}

/** Adds up the points of a lineup. Golfers who haven't started count as 0. */
export const totalOf = (roster: ScoredSlot[] = []): number =>
  roster.reduce((sum, { total = 0 }) => sum + total, 0)

/** Returns a team's golfers in the same format as a live feed. */
export const lineupOf = ({ roster = [] }: MatchupTeam): LiveSlot[] =>
  roster.flatMap(({ player }) => (player ? [{ playerid: player.id }] : []))

/**
 * Writes live points into a lineup on the screen, and adds what has changed to `changes`. Returns false if the feed
 * and the screen don't have the same golfers.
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

  let matches = true
  for (const { playerid, status } of arrivals) {
    const golfer = golfers.get(String(playerid))
    const [slot] = open
    if (slot && golfer) {
      slot.player = { ...golfer, status: { ...golfer.status, ...status } }
      follow(slot, golfer)
    } else matches &&= !!slot
  }

  const total = team.disqualified ? 0 : totalOf(followed)
  noteChange(changes, team, team.total, total)
  team.total = total
  return matches && ![...open].some(({ player }) => player)
}

/**
 * Changes single fields instead of the whole status. So Vue draws a row again only if something in it has changed.
 */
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
  // A golfer on the course has 0 points until their first points arrive.
  const isAtZero = slot.isLive || (wasLive && before === 0)
  slot.total = pointsOf(golfer, !!player?.status?.protected) ?? (isAtZero ? 0 : undefined)
}

/** Shows the golfers' last results, but no longer as live. */
export function endLive(teams: MatchupTeam[]): void {
  for (const slot of teams.flatMap(({ roster = [] }) => roster)) {
    slot.isLive = false
    slot.headline = slot.headline?.replace('Running, ', '')
  }
}

/** Removes the signs that golfers are playing, after play has ended. */
export function endPlay(teams: MatchupTeam[]): void {
  for (const slot of teams.flatMap(({ roster = [] }) => roster)) {
    slot.isLive = false
    slot.headline = undefined
  }
}
