import { ref } from 'vue'
import { listen } from '@/app/events'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

/** Where a visitor begins: how to sign up a team now, or when that is possible again. */
export function RegistrationCtrl() {
  const game = useGameService()
  const isRegistration = ref(false)

  const readCalendar = () => (isRegistration.value = !!game.isRegistration())
  listen('event:game', readCalendar)

  onScreen({
    entering: readCalendar,
    shown() {
      const { url, name } = game.getDetails()
      const title = name ? `Register for ${name}` : 'Register'
      if (url) useAnalyticsService().trackView({ location: `${url}/register/`, title })
    },
  })

  async function doRefresh(): Promise<void> {
    $flash()
    try {
      await game.load()
      readCalendar()
    } catch (reason) {
      $flash.error('Update failed. Check connection.')
      throw reason
    }
  }

  return { isRegistration, doRefresh }
}
