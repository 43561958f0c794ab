import { sameId } from '@/app/readers'
import type { Lineup, Slot } from '@/components/team/lineupRecord'
import type { BoxscoreReport, ScoredSlot } from './boxscoreRecord'

/** Puts a team's current lineup into an older report. Golfers who are new in the lineup have no points there yet. */
export function withLineup(report: BoxscoreReport, lineup: Lineup, arrived: number): BoxscoreReport {
  const { boxscore } = report
  if (!boxscore) return report
  const team = boxscore.team.map((team) =>
    sameId(team.id, lineup.id)
      ? { ...team, roster: team.roster?.map((slot) => renewed(slot, lineup.roster)) }
      : team,
  )
  return { ...report, boxscore: { ...boxscore, team }, arrived, pointsAt: report.arrived }
}

function renewed(slot: ScoredSlot, lineup: Slot[]): ScoredSlot {
  const now = lineup.find(({ id }) => sameId(id, slot.id))
  const isSame = now?.player?.id === undefined ? !slot.player : sameId(now.player.id, slot.player?.id)
  if (!now || isSame) return slot
  return { id: slot.id, position: slot.position, player: now.player as ScoredSlot['player'] }
}
