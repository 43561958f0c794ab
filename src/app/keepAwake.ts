import { bridge } from '@/bridge'

/** A wish that returns so soon never let the display go. */
const GRACE = 500

/** One screen's wish that the display stays on. */
export function createAwakeWish() {
  let isHeld = false
  let pending: ReturnType<typeof setTimeout> | undefined

  function set(wanted: boolean): void {
    clearTimeout(pending)
    if (wanted === isHeld) return
    isHeld = wanted
    if (wanted) bridge().keepAwake?.on()
    else bridge().keepAwake?.off()
  }

  return {
    hold: () => set(true),
    release: () => set(false),
    releaseSoon() {
      clearTimeout(pending)
      pending = setTimeout(set, GRACE, false)
    },
  }
}
