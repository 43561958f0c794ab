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

/** View areas report each transition here, so that screens learn when it has ended. */
export function movement(ended: Promise<void>): void {
  moving = Promise.all([moving, ended]).then(() => undefined)
}

/** Resolves when the running transition has ended. */
export async function movementEnd(): Promise<void> {
  // The transition starts in the same tick in which the screens change, so wait for it.
  await null
  await moving
}

interface ScreenSignals {
  /** The screen is about to appear. */
  entering?(): void
  /** The transition has ended. */
  shown?(): void
  /** The screen is about to disappear: release timers and listeners here. */
  leaving?(): void
  /** The screen is out of sight. */
  left?(): void
}

const known = new WeakMap<ComponentInternalInstance, ScreenSignals[]>()

/**
 * Tells a screen, or any component in it, when it appears and disappears, cached or not. Call it in setup. Callbacks
 * run in the order in which they were registered. (Vue's own hooks run in reverse when a cached screen comes back.)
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
    // A cached frame comes back with its former screen and switches to the new one in the same tick. Skip the former
    // one.
    if (visible || (place && isShown?.(place) === false)) return
    visible = true
    for (const { entering } of listeners) entering?.()
    void movementEnd().then(() => {
      for (const { shown } of listeners) if (visible) shown?.()
    })
  }

  function leave() {
    if (!visible) return
    visible = false
    for (const { leaving } of listeners) leaving?.()
    void movementEnd().then(() => {
      for (const { left } of listeners) if (!visible) left?.()
    })
  }

  onMounted(enter)
  onActivated(enter)
  onDeactivated(leave)
  onBeforeUnmount(leave)
  return listeners
}
