import {
  getCurrentInstance,
  inject,
  onActivated,
  onBeforeUnmount,
  onDeactivated,
  onMounted,
  type ComponentInternalInstance,
} from 'vue'
import { isShownKey, placeKey } from './usePlace'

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

const known = new WeakMap<ComponentInternalInstance, ScreenSignals[]>()

/**
 * Tells a screen, or any widget in it, when it comes and goes, cached or not. Call it in setup: what is said
 * first there is told first. (Vue itself turns that order round when a cached screen comes back.)
 */
export function onScreen(signals: ScreenSignals): void {
  const instance = getCurrentInstance()!
  const listeners = known.get(instance)
  if (listeners) listeners.push(signals)
  else known.set(instance, follow([signals]))
}

function follow(listeners: ScreenSignals[]): ScreenSignals[] {
  const place = inject(placeKey, undefined)
  const isShown = inject(isShownKey, undefined)
  let visible = false

  function enter() {
    // A cached frame comes back with its former screen, and changes to the new one in the same turn.
    if (visible || (place && isShown?.(place) === false)) return
    visible = true
    for (const { entering } of listeners) entering?.()
    void still().then(() => {
      for (const { shown } of listeners) if (visible) shown?.()
    })
  }

  function leave() {
    if (!visible) return
    visible = false
    for (const { leaving } of listeners) leaving?.()
    void still().then(() => {
      for (const { left } of listeners) if (!visible) left?.()
    })
  }

  onMounted(enter)
  onActivated(enter)
  onDeactivated(leave)
  onBeforeUnmount(leave)
  return listeners
}
