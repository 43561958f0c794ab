import type { KeepAwakeFacility } from '@/bridge/types'

/** Keeps the screen on. Undefined if the web view can't. */
export function keepAwakeFacility(): KeepAwakeFacility | undefined {
  if (!('wakeLock' in navigator)) return undefined
  let isOn = false
  let lock: WakeLockSentinel | undefined

  async function hold() {
    if (!isOn || document.hidden) return
    // The browser refuses this on a low battery. The screen then turns off as usual.
    const held = await navigator.wakeLock.request('screen').catch(() => undefined)
    void lock?.release()
    lock = held
    if (!isOn) release()
  }

  function release() {
    void lock?.release()
    lock = undefined
  }

  // The system releases the lock when the page is hidden.
  document.addEventListener('visibilitychange', hold)

  return {
    on() {
      isOn = true
      void hold()
    },
    off() {
      isOn = false
      release()
    },
  }
}
