import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLiveStatsService, type LiveTournament } from '@/components/live/LiveStatsService'
import type { ScoredGolfer } from '@/components/live/scoredGolfer'
import { useLoginService } from '@/components/login/LoginService'
import { usePlayerService } from '@/components/player/PlayerService'
import { hasEnded } from '@/components/player/scheduleEvent'
import type { ReportQuery } from '@/components/team/period/useLoadedReport'
import { useBoxscoreService, type MatchupTeam } from './BoxscoreService'
import type { Tournament } from './tournamentFeed'
import { readTeam } from './tournamentGolfers'

const log = logger('BoxscoreEventCtrl')

type Id = number | string

export interface FoundTournament extends Tournament {
  week: number
  /** The live feed. Missing if the tournament isn't being played. */
  feed?: LiveTournament
  /** The error if the live feed couldn't be loaded. */
  feedError?: unknown
  arrived: number
}

/**
 * Loads a tournament with its golfers, the lineups of the member's matchup and the live feed. Only the tournament
 * itself must load; the rest may fail.
 */
export async function findTournament(id: Id, { week, force }: ReportQuery): Promise<FoundTournament> {
  const { getBoxscore, getEvent } = useBoxscoreService()
  const { findByEventId } = useLiveStatsService()
  const lineups = (week: number) => attempt(getBoxscore(week, false, force))
  const early = week ? lineups(week) : undefined

  const found = await getEvent(id, week, force)
  const isFollowed =
    useSettingsService().hasLive && useGameService().isScoring(found.week) && !hasEnded(found.event.status)
  const [box, live] = await Promise.all([
    early ?? lineups(found.week),
    isFollowed
      ? findByEventId(id, found.week, false, force).then(
          (feed) => ({ feed }),
          (feedError: unknown) => ({ feedError }),
        )
      : undefined,
  ])
  const teams = box?.boxscore?.team ?? []
  const scored = teams.flatMap(({ roster = [] }) => roster.flatMap(({ player }) => player ?? []))
  const golfers = found.player?.length ? found.player : await findGolfers(scored, force)
  return {
    week: found.week,
    // Copy the records: the screen changes them, and the originals are in the cache.
    event: { ...found.event },
    teams: teams.length ? teams.map(readTeam) : ownTeam(),
    golfers: golfers.map((golfer) => ({
      ...golfer,
      stats: golfer.stats ?? scored.find(({ id }) => sameId(id, golfer.id))?.stats,
    })),
    ...live,
    arrived: Math.max(found.arrived, box?.arrived ?? 0),
  }
}

const ownTeam = () => {
  const { id = '', name = '' } = useLoginService().getSelectedTeam() ?? {}
  return [readTeam({ id, name } as MatchupTeam)]
}

/**
 * If the server sent a tournament without golfers, show at least those of the matchup. Take their points from the
 * matchup, because `findBySelected` returns the points of the current week.
 */
async function findGolfers(scored: ScoredGolfer[], force?: boolean): Promise<ScoredGolfer[]> {
  const ids = scored.map(({ id }) => id)
  const found = ids.length ? await attempt(usePlayerService().findBySelected(ids, force)) : undefined
  return (found ?? []).map((golfer) => {
    const {
      total,
      protected: covered,
      headline,
      stats,
    }: Partial<ScoredGolfer> = scored.find(({ id }) => sameId(id, golfer.id)) ?? {}
    return { ...golfer, total, protected: covered, headline, stats } as ScoredGolfer
  })
}

async function attempt<T>(answer: Promise<T>): Promise<T | undefined> {
  try {
    return await answer
  } catch (reason) {
    if (reason instanceof Outdated) throw reason
    log.warn('Left out of the tournament:', reason)
    return undefined
  }
}
