import { useBackButton } from '@ionic/vue'
import { useRouter, type Router } from 'vue-router'
import { bridge } from '@/bridge'
import { transitionEnd, onScreen } from './screen'
import { stepsBackTo } from './transitions'

/**
 * The order in which handlers get a press of the back button: highest number first. Ionic's own windows use 100, its
 * menu uses 99.
 */
export const backPriority = { navigation: 0, screen: 50, window: 150 }

/** Handles the phone's back button while this screen is shown. Call `next` to pass the press on. */
export function onBackButton(priority: number, press: (next: () => void) => void): void {
  let stop: (() => void) | undefined
  onScreen({
    entering: () => (stop = useBackButton(priority, press).unregister),
    leaving: () => stop?.(),
  })
}

let isGoing = false

/** Ignores a second tap on "Back" until the first one has opened a screen. Otherwise it would skip a screen. */
function goOnce(router: Router, go: () => void): void {
  if (isGoing) return
  isGoing = true
  const stop = router.afterEach(() => void transitionEnd().then(release))
  // Without an earlier page the browser goes nowhere and sends no event. So accept taps again after a second.
  const timer = setTimeout(release, 1000)
  function release(): void {
    isGoing = false
    clearTimeout(timer)
    stop()
  }
  go()
}

/** Opens a screen in place of the current one. From there, "Back" doesn't lead to the screens that were open before. */
export const openAsRoot = (router: Router, address: string) =>
  router.replace({ path: address, state: { isRoot: true } })

/** The address to which a step back leads. Missing on the first screen, and on one that was opened as a root. */
export function earlierAddress(): string | undefined {
  const { back, isRoot } = (window.history.state ?? {}) as { back?: string | null; isRoot?: boolean }
  return (!isRoot && back) || undefined
}

/** Goes one step back, or to the given address when no earlier screen was opened in this visit. */
export function useGoBack() {
  const router = useRouter()
  return (otherwise: string) => {
    goOnce(router, () => {
      if (earlierAddress()) router.back()
      else void router.replace(otherwise)
    })
  }
}

/** Opens the parent screen. If it was open before, goes back to it and drops the screens opened since. */
export function useGoUp() {
  const router = useRouter()
  return (address: string) => {
    goOnce(router, () => {
      const steps = stepsBackTo(address)
      if (steps) router.go(-steps)
      else void router.replace(address)
    })
  }
}

/** Back on the first screen leaves the app. Each press goes back one step, so a double tap goes back two. */
export function listenToBackButton(): void {
  useBackButton(backPriority.navigation, () => {
    if (window.history.state?.back) window.history.back()
    else bridge().exit?.()
  })
}
