import type { KeepAwakeFacility } from '@/bridge/types'

/** Absent where the web view can't keep the screen on. */
export function keepAwakeFacility(): KeepAwakeFacility | undefined {
  if (!('wakeLock' in navigator)) return undefined
  let wanted = false
  let lock: WakeLockSentinel | undefined

  async function hold() {
    if (!wanted || document.hidden) return
    // Refused at low battery; the screen then goes dark as it would anyway.
    const held = await navigator.wakeLock.request('screen').catch(() => undefined)
    void lock?.release()
    lock = held
    if (!wanted) release()
  }

  function release() {
    void lock?.release()
    lock = undefined
  }

  // The system takes the lock back whenever the page is hidden.
  document.addEventListener('visibilitychange', hold)

  return {
    on() {
      wanted = true
      void hold()
    },
    off() {
      wanted = false
      release()
    },
  }
}
