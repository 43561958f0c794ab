import { computed } from 'vue'
import { sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useLoginService } from '@/components/login/LoginService'
import { useTradeService, type TradeTeam } from './TradeService'

/**
 * The lineup of a team with its pending trades. When the member selects another team, `TradeService` already holds
 * that team's lineup while this screen is still closing. Keep showing the old one.
 */
export function useTradeLineup(teamId: string) {
  const trades = useTradeService()
  return computed<TradeTeam | undefined>((held) => (sameId(trades.team.id, teamId) ? trades.team : held))
}

/**
 * The team in the address, with its lineup and pending trades. It also selects this team. Otherwise a picked golfer
 * could end up in the team that was selected before.
 */
export function useTradeTeam() {
  const { teamId = '' } = usePlace().params
  const login = useLoginService()
  const trades = useTradeService()
  const lineupAddress = `/member/team/${encodeURIComponent(teamId)}/roster`
  const tradesAddress = `/member/trades/${encodeURIComponent(teamId)}`

  const team = computed(() => login.getMember()?.teams?.find(({ id }) => sameId(id, teamId)))
  const lineup = useTradeLineup(teamId)

  function select(): void {
    if (team.value) login.setTeam(teamId)
    trades.recall()
  }
  select()
  // The member may have selected another team since they last saw this screen.
  onScreen({ entering: select })

  return { teamId, team, lineup, lineupAddress, tradesAddress }
}
