import type { Router } from 'vue-router'
import { answerMissing } from '@/components/layout/late'

/** What browsers say when a file of the app doesn't come. */
const MISSING = /imported module|module script|preload/i

/** In a browser a screen's code is fetched when the screen is first opened: see `answerMissing`. */
export function answerMissingScreens(router: Router): void {
  let position = 0
  router.afterEach(() => void (position = window.history.state?.position ?? 0))
  router.onError((reason, to, from) => {
    if (!MISSING.test(String(reason))) return
    // No screen stands yet that could say so: the same as if the page's own script hadn't come.
    if (!from.matched.length) return document.querySelector('script[src]')?.dispatchEvent(new Event('error'))
    void answerMissing(to.fullPath, () => {
      // A link has changed the address already, the app's own steps have not.
      const steps = position - (window.history.state?.position ?? 0)
      if (steps) window.history.go(steps)
    })
  })
}
