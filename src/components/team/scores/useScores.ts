import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { usePeriodReport, type Address } from '@/components/team/period/usePeriodReport'
import { useStandingsService } from '@/components/team/standings/StandingsService'
import { useTradeService } from '@/components/team/trade/TradeService'
import { useTeam } from '@/components/team/useTeam'
import { useBoxscoreService } from './BoxscoreService'
import { useMatchup } from './useMatchup'

const log = logger('BoxscoreCtrl')

type Id = number | string

/** Keeps a matchup and the scores of its league up to date on the screen. */
export function useScores(address: Address) {
  const game = useGameService()
  const { teamId } = useTeam()
  const matchup = useMatchup()
  const { shown } = matchup
  const { request, ...report } = usePeriodReport({
    ...matchup,
    address,
    hasExpired: useBoxscoreService().hasExpired,
    isOutdated: hasTraded,
    loadMore: loadRecords,
    keepsAwake: true,
  })

  /** True if the selected team has traded golfers since this matchup was loaded. */
  function hasTraded(): boolean {
    const { id, roster } = useTradeService().team
    const own = shown.teams.find((team) => sameId(team.id, teamId))
    if (!own || !sameId(id, teamId) || game.isFlexTrading() !== shown.week) return false
    return roster.some(({ id, original }) => {
      const scored = own.roster?.find((slot) => sameId(slot.id, id))?.player
      return String((original && original.id) || '') !== String(scored?.id ?? '')
    })
  }

  /** A trade during the period also brings the new golfer's points, so load the matchup again. */
  listen('event:updateRoster', () => {
    const period = game.isFlexTrading()
    if (period && period === shown.week && !shown.other && !shown.isLoading) {
      void request({ week: shown.week, force: true })
    }
  })

  /** Loads wins, losses and ranks of the teams from the standings. */
  async function loadRecords(force: boolean, isCurrent: () => boolean): Promise<void> {
    try {
      const { standings } = await useStandingsService().getStandings(shown.week, force)
      if (isCurrent()) matchup.addRecords(standings?.teams ?? [])
    } catch (reason) {
      log.warn('No standings:', reason)
    }
  }

  return {
    ...report,
    shown,
    /** Shows another team's matchup. The id of the selected team leads back to its own matchup. */
    view: (id: Id) => request({ week: shown.week, other: sameId(id, teamId) ? undefined : id }),
  }
}
