import { whole } from '@/app/numbers'
import { winsAndLosses } from '@/components/team/teamStanding'
import type { Matchup, ScheduleReport } from './standingsRecord'

/** The texts of a row in the schedule, which stands for a week or playoff round. */
interface ScheduleLine {
  /** "Week 3", "Playoff Round 1" */
  title: string
  /** The opponent. */
  note?: string
  /** "Win", "In Progress", "Not Started" */
  result: string
  /** "1,204 - 986" for a matchup. In a playoff round there is no opponent, so only the team's own points. */
  score?: string
  outcome?: 'won' | 'lost'
}

export function scheduleLine({ period, playoffs, opponent, result, total }: Matchup): ScheduleLine {
  const hasPoints = (total ?? opponent?.total) !== undefined
  const isOver = !!result && result !== 'In Progress' && hasPoints
  const points = [total, ...(opponent && !playoffs ? [opponent.total] : [])]
  const hasWon = playoffs ? isOver : result === 'Win'
  return {
    title: playoffs ? `Playoff Round ${playoffs}` : `Week ${period}`,
    note: playoffs ? undefined : opponent?.name,
    result: result ?? (hasPoints ? '' : 'Not Started'),
    score: isOver ? points.map((one = 0) => whole(one)).join(' - ') : undefined,
    outcome: hasWon ? 'won' : result === 'Loss' ? 'lost' : undefined,
  }
}

/**
 * Adds up a team's points in the regular season and in the playoffs, with its wins and losses. Basic teams don't see the
 * points of a period until it is over.
 */
export function seasonSums({ matchups, latest = {} }: ScheduleReport, isBasic: boolean) {
  const { wins = 0, losses = 0, ties = 0, total = 0 } = latest
  const isHidden = ({ result }: Matchup) => isBasic && result === 'In Progress'
  return {
    /** For example "6-3-2". Missing before the first result. */
    record: wins + losses + ties > 0 ? winsAndLosses(latest) : undefined,
    regular: total - sum(matchups.filter((one) => one.playoffs || isHidden(one))),
    playoffs: sum(matchups.filter((one) => one.playoffs && !isHidden(one))),
  }
}

const sum = (matchups: Matchup[]) => matchups.reduce((points, { total = 0 }) => points + total, 0)
