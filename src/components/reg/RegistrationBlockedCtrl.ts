import { computed } from 'vue'
import { useGameService } from '@/components/game/GameService'
import { listed, state } from '@/components/layout/form/formatters'
import { RegistrationUnavailableCtrl } from './RegistrationUnavailableCtrl'
import { codesOf } from './residence'

/** The page "Access Restricted", for residents of places where the game may not be played. */
export function RegistrationBlockedCtrl() {
  const { registration } = useGameService().getDetails()
  return {
    ...RegistrationUnavailableCtrl('blocked'),
    barred: computed(() => listed(codesOf(registration?.blocked).map(state))),
  }
}
