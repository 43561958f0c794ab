import { reactive } from 'vue'
import { markChanged } from '@/app/changeMarks'
import { sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { useGameService } from '@/components/game/GameService'
import type { StandingsRow } from '@/components/team/standings/standingsRecord'
import { useBoxscoreService, type BoxscoreReport, type ScoredSlot, type ScoredTeam } from './BoxscoreService'
import { readMatchup, type Matchup } from './matchup'
import { rearrange } from './scoreboard'

type Id = number | string

export interface Question {
  week?: number
  /** A team other than the one of the frame. */
  other?: Id
  force?: boolean
}

interface Shown extends Matchup {
  /** 0 for none. */
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  /** The team whose matchup it is, when it is another than that of the frame. */
  other?: Id
  isLoading: boolean
  /** An answer has come, if only that there is no matchup. */
  isKnown: boolean
}

/** The matchup on a screen, and the way in which it comes there. */
export function useMatchup() {
  const shown = reactive<Shown>({
    week: 0,
    playoffs: 0,
    teams: [],
    lines: [],
    isLoading: false,
    isKnown: false,
  })
  /** Grows with every question: who has been overtaken meanwhile shows nothing. */
  let newest = 0
  let askedAt = -Infinity
  /** When the server told the lineups, and the newest of all points, on the device's clock. */
  let toldAt = 0
  let pointsAt = 0

  async function load({ week, other, force }: Question): Promise<void> {
    const own = ++newest
    askedAt = Date.now()
    shown.isLoading = true
    try {
      const report = await useBoxscoreService().getBoxscore(week, other, force)
      const isWhole = report.boxscore && report.league
      // Part of an answer doesn't take the place of a whole one.
      if (!isWhole && shown.teams.length) throw new Error('No boxscore available.')
      if (own === newest) show(report, other)
    } catch (reason) {
      if (own === newest) throw reason
    } finally {
      if (own === newest) shown.isLoading = false
    }
    if (own !== newest) throw new Outdated()
  }

  function show(report: BoxscoreReport, other?: Id): void {
    const { boxscore, arrived } = report
    const week = boxscore?.week ?? shown.week
    const known = week === shown.week ? pointsOf(shown) : new Map<string, number>()
    // A stored report may be behind what live feeds have told of the league since.
    const isBehind = known.size > 0 && arrived < pointsAt
    const matchup = readMatchup(report)
    if (isBehind) {
      for (const team of teamsOf(matchup)) team.total = known.get(`${team.id}`) ?? team.total
      matchup.lines = rearrange(matchup.lines)
    }
    Object.assign(shown, matchup, {
      week,
      playoffs: roundOf(week, boxscore?.playoffs),
      other,
      isKnown: true,
    })
    toldAt = arrived
    if (!isBehind) {
      pointsAt = arrived
      markChanged(scoredOf(shown).flatMap(([key, one]) => (isNews(known.get(key), one.total) ? [one] : [])))
    }
  }

  /** Nothing is shown until the next answer, and none under way counts. */
  function drop(): void {
    newest++
    Object.assign(shown, { teams: [], lines: [], isLoading: false, isKnown: false })
  }

  /** What the scores don't tell of a team, the standings may. */
  function addRecords(rows: StandingsRow[]): void {
    for (const team of teamsOf(shown)) {
      const row = rows.find(({ id }) => sameId(id, team.id))
      const { wins, losses, ties, streak, rank, divrank, playoffid } = row ?? {}
      const missing = Object.entries({ wins, losses, ties, streak, rank, divrank, playoffid }).filter(
        ([name]) => team[name as keyof ScoredTeam] === undefined,
      )
      Object.assign(team, Object.fromEntries(missing))
    }
  }

  return {
    shown,
    load,
    drop,
    addRecords,
    /** Names the question that was asked last: an answer to an earlier one is late. */
    version: () => newest,
    /** ms since the last question. */
    since: () => Date.now() - askedAt,
    toldAt: () => toldAt,
    /** Live points were written into the records at this time. */
    followed: (at: number) => void (pointsAt = at),
  }
}

const teamsOf = ({ teams, lines }: Matchup): ScoredTeam[] => [
  ...new Set([...lines.flatMap(({ teams }) => teams), ...teams]),
]

/** Everything with points, named by the team and golfer to whom they belong. */
const scoredOf = (matchup: Matchup): [string, ScoredTeam | ScoredSlot][] => [
  ...teamsOf(matchup).map((team): [string, ScoredTeam] => [`${team.id}`, team]),
  ...matchup.teams.flatMap(({ id, roster = [] }) =>
    roster.map((slot): [string, ScoredSlot] => [`${id}/${slot.id}/${slot.player?.id}`, slot]),
  ),
]

const pointsOf = (matchup: Matchup) =>
  new Map(scoredOf(matchup).map(([key, { total = 0 }]): [string, number] => [key, total]))

const isNews = (before: number | undefined, now = 0) => before !== undefined && before !== now

export type LoadedMatchup = ReturnType<typeof useMatchup>

/** Playoff round of a period, where the server doesn't tell it. */
function roundOf(week: number, told?: number): number {
  const { getCurrent, getDetails, hasStarted, isInPlayoffs } = useGameService()
  if (!week) return 0
  if (told !== undefined) return told
  const round = hasStarted() && week <= (getCurrent() || 0) && isInPlayoffs(week)
  return typeof round === 'number' ? round : Math.max(week - getDetails().season, 0)
}
