import { broadcast } from './events'

let outdated: string | undefined

/** Makes the screen at this address load its data again when it appears, or at once if it is in view. */
export function refreshNext(address: string): void {
  outdated = address
  broadcast('screen:outdated')
}

/** `PullToRefresh` asks this when its screen has appeared. Returns true only once. */
export function isRefreshDue(path: string): boolean {
  // Some addresses lead on: that of a team to its lineup, for example.
  const isDue = outdated !== undefined && path.startsWith(outdated)
  if (isDue) outdated = undefined
  return isDue
}
