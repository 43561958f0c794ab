import type { RouteLocationRaw, Router } from 'vue-router'

/**
 * Opens the screen of a tapped row. If the screen's code can't be loaded, `reset` removes the spinner from the row.
 */
export function openTapped(router: Router, to: RouteLocationRaw, reset: () => void): void {
  router.push(to).then((failure) => failure && reset(), reset)
}
