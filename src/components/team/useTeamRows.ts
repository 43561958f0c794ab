import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { onScreen } from '@/app/screen'
import { useGameService } from '@/components/game/GameService'
import type { Team } from '@/components/login/LoginService'
import { teamHome } from '@/components/login/teamHome'
import { useMember } from '@/components/member/useMember'
import { teamStanding } from './teamStanding'

/** Rows that open the member's teams. */
export function useTeamRows() {
  const router = useRouter()
  const { teams, config, setTeamId } = useMember()

  const isPlayoffs = ref<number | boolean>(false)
  const readPlayoffs = () => void (isPlayoffs.value = useGameService().isInPlayoffs())
  listen('event:game', readPlayoffs)

  /** The tapped row, until its screen is open. */
  const activated = ref<Team['id'] | 'new' | false>(false)

  const rows = computed(() =>
    teams.value.map((team) => ({
      id: team.id,
      name: team.name,
      address: teamHome(team, config),
      standing: teamStanding(team, isPlayoffs.value),
    })),
  )

  function open(id: Team['id'] | 'new', address: string): void {
    activated.value = id
    setTeamId(id === 'new' ? false : id)
    void router.push({ path: address, state: { still: true } })
  }

  onScreen({ entering: readPlayoffs, leaving: () => (activated.value = false) })

  return { rows, activated, open, readPlayoffs }
}

export type TeamRows = ReturnType<typeof useTeamRows>
