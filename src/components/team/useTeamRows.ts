import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { openTapped } from '@/app/openTapped'
import { count } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { useGameService } from '@/components/game/GameService'
import { roundOf } from '@/components/game/roundOf'
import { isActive } from '@/components/login/access'
import type { Team } from '@/components/login/LoginService'
import { teamHome } from '@/components/login/teamHome'
import { useMember } from '@/components/member/useMember'
import { teamStanding } from './teamStanding'

/** The rows of the member's teams in a list. A tap on a row opens the team. */
export function useTeamRows() {
  const router = useRouter()
  const game = useGameService()
  const { teams, config, setTeamId } = useMember()

  /** The tapped row. It is highlighted until the team's screen opens. */
  const activated = ref<Team['id'] | 'new' | false>(false)

  const rows = computed(() =>
    teams.value.map((team) => {
      // `team.week` is the period of the team's points. In the playoffs, these may still be the points of the regular
      // season.
      const standing = teamStanding(team, roundOf(count(team.week || config.period)) > 0)
      const isComing = isActive(team) && game.hasStarted()
      return {
        id: team.id,
        name: team.name,
        address: teamHome(team, config),
        /**
         * Wins, losses and points. Empty while they are loading, so that the row reserves their space; missing if
         * there are none.
         */
        standing: standing.record || standing.points || isComing ? standing : undefined,
      }
    }),
  )

  function open(id: Team['id'] | 'new', address: string): void {
    activated.value = id
    setTeamId(id === 'new' ? false : id)
    openTapped(router, { path: address, state: { still: true } }, () => (activated.value = false))
  }

  onScreen({ leaving: () => (activated.value = false) })

  return { rows, activated, open }
}

export type TeamRows = ReturnType<typeof useTeamRows>
