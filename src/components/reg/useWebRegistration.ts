import { ref } from 'vue'
import { useRouter } from 'vue-router'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { visitWebsite } from '@/components/payment/checkout/visitWebsite'
import { openNewTeam } from './openNewTeam'
import { trackSignUp } from './trackSignUp'

/** Lets the member sign up on the game's web site. Used on devices on which the app can't take payments. */
export function useWebRegistration() {
  const router = useRouter()
  const { getDetails } = useGameService()
  const { sslUrl } = useSettingsService()
  const busy = ref(false)
  const path = () => `${getDetails().url ?? ''}/register/`

  /**
   * Opens the sign-up on the web site. When the member comes back, opens their new team. Returns false if there is
   * none.
   */
  async function onlinePurchase(): Promise<boolean> {
    trackSignUp('online')
    await visitWebsite(path(), busy)
    return openNewTeam(router)
  }

  return { busy, onlinePurchase, pageAddress: () => sslUrl + path() }
}
