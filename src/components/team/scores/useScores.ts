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

/** The scores that belong on a screen: a matchup and the league around it. */
export function useScores(address: Address) {
  const game = useGameService()
  const { teamId } = useTeam()
  const matchup = useMatchup()
  const { shown } = matchup
  const { ask, ...report } = usePeriodReport({
    ...matchup,
    address,
    hasExpired: useBoxscoreService().hasExpired,
    isOutdated: hasTraded,
    loadMore: loadRecords,
    keepsAwake: true,
  })

  /** Another golfer plays for the team than the matchup shows. */
  function hasTraded(): boolean {
    const { id, roster } = useTradeService().team
    const own = shown.teams.find((team) => sameId(team.id, teamId))
    if (!own || !sameId(id, teamId) || game.isFlexTrading() !== shown.week) return false
    return roster.some(({ id, original }) => {
      const scored = own.roster?.find((slot) => sameId(slot.id, id))?.player
      return String((original && original.id) || '') !== String(scored?.id ?? '')
    })
  }

  /** A golfer who comes in while the period is played brings his points along. */
  listen('event:updateRoster', () => {
    const period = game.isFlexTrading()
    if (period && period === shown.week && !shown.other && !shown.isLoading) {
      void ask({ week: shown.week, force: true })
    }
  })

  /** How the teams stand. */
  async function loadRecords(force: boolean, counts: () => boolean): Promise<void> {
    try {
      const { standings } = await useStandingsService().getStandings(shown.week, force)
      if (counts()) matchup.addRecords(standings?.teams ?? [])
    } catch (reason) {
      log.warn('No standings:', reason)
    }
  }

  return {
    ...report,
    shown,
    /** The matchup of another team of the league, or of one's own, in place of the one shown. */
    view: (id: Id) => ask({ week: shown.week, other: sameId(id, teamId) ? undefined : id }),
  }
}
