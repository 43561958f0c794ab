import type { Router } from 'vue-router'
import { recoverMissingFile } from '@/components/layout/recoverMissingFile'

/** Parts of browsers' errors when a script can't be loaded. */
const MISSING = /imported module|module script|preload/i

/** Tells the member when a screen's code can't be loaded, as happens in a browser without a connection. */
export function handleMissingScreens(router: Router): void {
  let position = 0
  router.afterEach((_to, _from, failure) => {
    // A member who is asked whether to leave a sign-up may stay. The history then still has the position of the screen
    // that they wanted to open.
    if (!failure) position = window.history.state?.position ?? 0
  })
  router.onError((reason, to, from) => {
    if (!MISSING.test(String(reason))) return
    // No screen is open yet. Handle it as if the page's own script were missing: see first-paint.js.
    if (!from.matched.length) return document.querySelector('script[src]')?.dispatchEvent(new Event('error'))
    void recoverMissingFile(to.fullPath, () => {
      // The member stays on this screen, but a tapped link has already changed the address. Go back to the screen's
      // own.
      const steps = position - (window.history.state?.position ?? 0)
      if (steps) window.history.go(steps)
    })
  })
}
