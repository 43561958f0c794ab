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

/** `ViewArea` calls this with each transition, so that screens learn when it has ended. */
export function reportTransition(ended: Promise<void>): void {
  moving = Promise.all([moving, ended]).then(() => undefined)
}

/** Resolves when the running transition has ended. */
export async function transitionEnd(): Promise<void> {
  // The transition starts later in the same tick. Wait for that before reading `moving`.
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
 * Calls back when the surrounding screen appears and disappears, whether it is cached or not. Use it in the setup of
 * a screen or of a component in it. Callbacks run in the order in which they were registered. (Vue's own hooks run in
 * reverse order when a cached screen comes back.)
 */
export function onScreen(signals: ScreenSignals): void {
  const instance = getCurrentInstance()!
  const listeners = known.get(instance)
  if (listeners) listeners.push(signals)
  else known.set(instance, follow([signals]))
}

/** Returns a function that tells whether the surrounding screen is in view. Use it like `onScreen`. */
export function useInView(): () => boolean {
  let isInView = false
  onScreen({ entering: () => (isInView = true), leaving: () => (isInView = false) })
  return () => isInView
}

function follow(listeners: ScreenSignals[]): ScreenSignals[] {
  const place = inject(placeKey, undefined)
  const isShown = inject(isShownKey, undefined)
  let visible = false

  function enter() {
    // When a cached frame comes back, Vue first activates its former screen and then at once the new one. Ignore the
    // former one.
    if (visible || (place && isShown?.(place) === false)) return
    visible = true
    for (const { entering } of listeners) entering?.()
    void transitionEnd().then(() => {
      for (const { shown } of listeners) if (visible) shown?.()
    })
  }

  function leave() {
    if (!visible) return
    visible = false
    for (const { leaving } of listeners) leaving?.()
    void transitionEnd().then(() => {
      for (const { left } of listeners) if (!visible) left?.()
    })
  }

  onMounted(enter)
  onActivated(enter)
  onDeactivated(leave)
  onBeforeUnmount(leave)
  return listeners
}
