import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useTradeService, type TradeTeam } from './TradeService'

/**
 * The team of the address with the trades that wait in its lineup. Not all trade screens stand in the frame of their
 * team, so they select it themselves: a pick never lands on another one.
 */
export function useTradeTeam() {
  const { teamId = '' } = usePlace().params
  const router = useRouter()
  const login = useLoginService()
  const trades = useTradeService()
  const lineupAddress = `/member/team/${encodeURIComponent(teamId)}/roster`
  const tradesAddress = `/member/trades/${encodeURIComponent(teamId)}`

  const team = computed(() => login.getMember()?.teams?.find(({ id }) => sameId(id, teamId)))
  /** Stays while another team's takes its place in the service: this screen is then leaving. */
  const lineup = computed<TradeTeam | undefined>((held) =>
    sameId(trades.team.id, teamId) ? trades.team : held,
  )

  function select(): void {
    if (team.value) login.setTeam(teamId)
    else if (login.isLoggedIn()) {
      $flash.info('Team no longer available.')
      return void router.replace('/member/teams')
    }
    trades.recall()
  }
  select()
  // Another team may have been selected since.
  onScreen({ entering: select })

  return { teamId, team, lineup, lineupAddress, tradesAddress }
}
