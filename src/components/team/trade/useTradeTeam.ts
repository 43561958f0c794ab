import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useLoginService } from '@/components/login/LoginService'
import { useTradeService, type TradeTeam } from './TradeService'

/**
 * The team in the address, with its lineup and pending trades. Selects this team, because not all trade screens are inside
 * the frame of their team: a picked golfer must never end up in another team.
 */
export function useTradeTeam() {
  const { teamId = '' } = usePlace().params
  const router = useRouter()
  const login = useLoginService()
  const trades = useTradeService()
  const lineupAddress = `/member/team/${encodeURIComponent(teamId)}/roster`
  const tradesAddress = `/member/trades/${encodeURIComponent(teamId)}`

  const team = computed(() => login.getMember()?.teams?.find(({ id }) => sameId(id, teamId)))
  /** Keeps the last lineup once the service holds another team's: this screen is then being left. */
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
  // Another team may have been selected since the last visit.
  onScreen({ entering: select })

  return { teamId, team, lineup, lineupAddress, tradesAddress }
}
