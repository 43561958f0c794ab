import type { Router } from 'vue-router'
import { $flash } from '@/components/flash'

/** What browsers say when a file of the app doesn't come. */
const MISSING = /imported module|module script|preload/i

/**
 * In a browser a screen's code is fetched when the screen is first opened. Without a connection the member
 * stays and hears why. With one the site has a newer release without the old files: the page begins anew.
 */
export function answerMissingScreens(router: Router): void {
  let position = 0
  router.afterEach(() => void (position = window.history.state?.position ?? 0))
  router.onError(async (reason, to, from) => {
    if (!MISSING.test(String(reason)) || !from.matched.length) return
    const site = await fetch(location.pathname, { cache: 'no-store' }).catch(() => undefined)
    if (site?.ok) {
      location.hash = to.fullPath
      return location.reload()
    }
    // A link has changed the address already, the app's own steps have not.
    const steps = position - (window.history.state?.position ?? 0)
    if (steps) window.history.go(steps)
    $flash.error('Network error. Check internet connection.')
  })
}
