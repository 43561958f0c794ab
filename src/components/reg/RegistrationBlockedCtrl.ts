import { computed } from 'vue'
import { useGameService } from '@/components/game/GameService'
import { listed, state } from '@/components/layout/form/formatters'
import { RegistrationUnavailableCtrl } from './RegistrationUnavailableCtrl'
import { codesOf } from './residence'

/** The page "Access Restricted", for people who live where the game isn't allowed. */
export function RegistrationBlockedCtrl() {
  const { registration } = useGameService().getDetails()
  return {
    ...RegistrationUnavailableCtrl('blocked'),
    barred: computed(() => listed(codesOf(registration?.blocked).map(state))),
  }
}
