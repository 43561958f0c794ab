import { bridge } from '@/bridge'

/** `releaseSoon` keeps the display on for this many ms, since the lock is often wanted again at once. */
const GRACE = 500

/** Keeps the phone's display on while one screen holds the lock. */
export function createWakeLock() {
  let isHeld = false
  let releasing: ReturnType<typeof setTimeout> | undefined

  function set(hold: boolean): void {
    clearTimeout(releasing)
    if (hold === isHeld) return
    isHeld = hold
    if (hold) bridge().keepAwake?.on()
    else bridge().keepAwake?.off()
  }

  return {
    hold: () => set(true),
    release: () => set(false),
    releaseSoon() {
      clearTimeout(releasing)
      releasing = setTimeout(set, GRACE, false)
    },
  }
}
