import { logger } from '@/app/logger'
import { sameId } from '@/app/readers'
import { amount } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { isActive } from '@/components/login/access'
import { useMember } from '@/components/member/useMember'
import { salary } from '@/components/player/golferTexts'
import type { GolferChoice } from '@/components/player/pages/golferChoice'
import { CAP, leftFor, totalOf } from '@/components/player/salaryCap'
import { useTradeService } from './TradeService'
import { useTradeTeam } from './useTradeTeam'

const log = logger('TradeChoice')

/** Golfers who could come into a place of the team's lineup. */
export function useTradeChoice(): GolferChoice {
  const { address, params } = usePlace()
  const { rosterId: slot = '' } = params
  const { config } = useMember()
  const trades = useTradeService()
  const { teamId, team, lineup, lineupAddress, tradesAddress } = useTradeTeam()

  // Opened directly, the screen has no lineup yet.
  onScreen({
    entering: () => void trades.getRoster().catch((reason) => log.warn('No lineup:', reason)),
  })

  const roster = () => lineup.value?.roster ?? []
  const place = () => roster().find(({ id }) => sameId(id, slot))
  const isTrade = address.startsWith(`${tradesAddress}/`)
  const listIn = (base: string) => `${base}/players/${encodeURIComponent(slot)}`
  const list = listIn(isTrade ? tradesAddress : lineupAddress)

  return {
    slot,
    get title() {
      if (!totalOf(roster())) return 'Golfers'
      const cap = amount(lineup.value?.razevivez) || CAP
      return `Available: ${salary(leftFor(place(), roster(), cap))}`
    },
    get selected() {
      return place()?.player?.id
    },
    canPick: ({ locked }) =>
      !!config.isTrading && !!team.value?.code && isActive(team.value) && !!place() && !locked,
    pick(golfer) {
      if (!sameId(trades.team.id, teamId) || !trades.trade(slot, golfer)) throw new Error('No such place.')
      return trades.countTrades() ? tradesAddress : lineupAddress
    },
    list,
    pageOf({ id }, isFound) {
      const base = isFound && trades.countTrades() ? listIn(tradesAddress) : list
      return `${base}/${encodeURIComponent(id)}/news`
    },
    back: isTrade ? tradesAddress : lineupAddress,
    trackPath: `/team/${teamId}/trades/player/`,
  }
}
