import { onActivated, onBeforeUnmount, onDeactivated, onMounted } from 'vue'

let moving: Promise<void> = Promise.resolve()

/** View areas hand over each movement, so that screens learn when it has ended. */
export function movement(ended: Promise<void>): void {
  moving = Promise.all([moving, ended]).then(() => undefined)
}

async function still(): Promise<void> {
  // The movement begins in the same turn in which the screens change: let it begin first.
  await null
  await moving
}

interface ScreenSignals {
  /** About to be seen. */
  entering?(): void
  /** Seen, and standing still. */
  shown?(): void
  /** About to go: release timers, listeners, wishes. */
  leaving?(): void
  /** Gone from sight. */
  left?(): void
}

/** Tells a screen, or any widget in it, when it comes and goes, cached or not. Call it in setup. */
export function onScreen(signals: ScreenSignals): void {
  let visible = false

  function enter() {
    if (visible) return
    visible = true
    signals.entering?.()
    void still().then(() => {
      if (visible) signals.shown?.()
    })
  }

  function leave() {
    if (!visible) return
    visible = false
    signals.leaving?.()
    void still().then(() => {
      if (!visible) signals.left?.()
    })
  }

  onMounted(enter)
  onActivated(enter)
  onDeactivated(leave)
  onBeforeUnmount(leave)
}
