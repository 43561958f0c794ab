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

/** Keeps a matchup on the screen, with the scores of its league. */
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

  /** The selected team's lineup has changed since the matchup was loaded. */
  function hasTraded(): boolean {
    const { id, roster } = useTradeService().team
    const own = shown.teams.find((team) => sameId(team.id, teamId))
    if (!own || !sameId(id, teamId) || game.isFlexTrading() !== shown.week) return false
    return roster.some(({ id, original }) => {
      const scored = own.roster?.find((slot) => sameId(slot.id, id))?.player
      return String((original && original.id) || '') !== String(scored?.id ?? '')
    })
  }

  /** A golfer who joins the lineup during the period brings along their points: loads the matchup again. */
  listen('event:updateRoster', () => {
    const period = game.isFlexTrading()
    if (period && period === shown.week && !shown.other && !shown.isLoading) {
      void request({ week: shown.week, force: true })
    }
  })

  /** Loads the teams' records and ranks. */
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
    /** Shows the matchup of another team, or the selected team's own again. */
    view: (id: Id) => request({ week: shown.week, other: sameId(id, teamId) ? undefined : id }),
  }
}
