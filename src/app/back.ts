import { useBackButton } from '@ionic/vue'
import { useRouter } from 'vue-router'
import { bridge } from '@/bridge'
import { onScreen } from './screen'
import { stepsBackTo } from './transitions'

/** Greater goes first. Ionic's own overlays and menu answer at 100 and 99. */
export const backPriority = { navigation: 0, screen: 50, window: 150 }

/** What the phone's back button does while this screen is seen. `next` hands the press on. */
export function onBackButton(priority: number, press: (next: () => void) => void): void {
  let stop: (() => void) | undefined
  onScreen({
    entering: () => (stop = useBackButton(priority, press).unregister),
    leaving: () => stop?.(),
  })
}

/** One step back; without an earlier screen in this visit, to the given address. */
export function useGoBack() {
  const router = useRouter()
  return (otherwise: string) => {
    if (window.history.state?.back) router.back()
    else void router.replace(otherwise)
  }
}

/** To the screen that stands above this one: back to it, past all that was opened since, if it was seen before. */
export function useGoUp() {
  const router = useRouter()
  return (address: string) => {
    const steps = stepsBackTo(address)
    if (steps) router.go(-steps)
    else void router.replace(address)
  }
}

/** At the end of the way back the app steps aside, as every app on the phone does. */
export function listenToBackButton(): void {
  useBackButton(backPriority.navigation, () => {
    if (window.history.state?.back) window.history.back()
    else bridge().exit?.()
  })
}
