import { readonly, shallowRef } from 'vue'
import { DAY, MINUTE } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { createWakeLock } from './createWakeLock'
import { listen } from './events'
import { logger } from './logger'
import { onScreen } from './screen'

const log = logger('LiveLoop')

/** Shortest wait before a screen refreshes again, in ms. Also used after a pause or a lost connection. */
const SHORTEST = 1000

/** The longest wait: one day. Browsers fire a timer of more than 24 days at once. */
const LONGEST = DAY

/** The display stays on if the screen refreshes again within this many ms. */
const AWAKE = 5 * MINUTE

export interface LoopOptions<Result> {
  /**
   * Refreshes the screen: asks the server and shows what is new. `entered` is true for the first refresh since the
   * screen came into view. `isCurrent()` turns false when the screen has gone, the app pauses or another refresh has
   * begun: a refresh with several requests then ends early.
   */
  pass(entered: boolean, isCurrent: () => boolean): Result | Promise<Result>
  /**
   * Returns the milliseconds until the next refresh; `undefined` for none until the screen is shown again, the app
   * wakes up or `run()` is called. `result` is `undefined` after a refresh that failed. `batteryFactor` is 2 on a low
   * battery, else 1: multiply waits by it, but not those that end at a fixed time.
   */
  wait(result: Result | undefined, batteryFactor: number): number | undefined | Promise<number | undefined>
  /** Returns whether the screen may refresh, for example only while a member is signed in. */
  allowed?(): boolean
  /** Keeps the display on while the next refresh is less than five minutes away. */
  keepsAwake?: boolean
  /** Called when the battery is nearly empty: from now on the screen isn't kept up to date. */
  onBatteryCritical?(): void
}

/**
 * Keeps a screen up to date with one timer: refreshes it when it comes into view, and again after each wait. Stops
 * while the screen is out of sight, the app paused or offline, or the battery nearly empty, and goes on afterwards.
 * Call it in the setup of a screen or frame.
 */
export function useLiveLoop<Result = void>(options: LoopOptions<Result>) {
  const { pass, wait, allowed = () => true, keepsAwake = false, onBatteryCritical } = options
  const settings = useSettingsService()
  const display = createWakeLock()
  /**
   * The time between the last refresh and the next one, in ms. `undefined` during a refresh, or if no other is
   * planned.
   */
  const waiting = shallowRef<number>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let isShown = false
  /** The next refresh is the first one since the screen was opened. */
  let isEntry = false
  let isRunning = false
  /**
   * Changes whenever the loop starts or stops. A refresh that began before the change must not schedule the next one.
   */
  let version = 0

  const batteryFactor = () => (settings.battery === 'low' ? 2 : 1)

  function stop(): void {
    clearTimeout(timer)
    display.releaseSoon()
    waiting.value = undefined
    isRunning = false
    version++
  }

  /** Refreshes the screen now instead of at the planned time. */
  async function run(entered = false): Promise<void> {
    stop()
    isEntry ||= entered
    if (!isShown || settings.paused || !allowed()) return
    const own = version
    const isCurrent = () => own === version
    isRunning = true
    const result = await attempt(isCurrent)
    if (!isCurrent()) return
    const delay = await wait(result, batteryFactor())
    if (isCurrent()) plan(delay)
  }

  async function attempt(isCurrent: () => boolean): Promise<Result | undefined> {
    const entered = isEntry
    isEntry = false
    try {
      return await pass(entered, isCurrent)
    } catch (reason) {
      log.warn('Pass failed:', reason)
      return undefined
    }
  }

  /** Schedules the next refresh in `delay` ms, in place of the planned one. */
  function plan(delay?: number): void {
    stop()
    if (delay === undefined || !canWait() || !allowed()) return
    if (settings.battery === 'critical') return onBatteryCritical?.()
    waiting.value = Math.min(Math.max(delay, SHORTEST), LONGEST)
    timer = setTimeout(run, waiting.value)
    const isNear = waiting.value <= AWAKE && settings.battery !== 'low'
    if (keepsAwake && isNear && !settings.debug) display.hold()
  }

  const canWait = () => isShown && !settings.paused && settings.online

  function resume(): void {
    if (waiting.value === undefined && !isRunning) plan(SHORTEST * batteryFactor())
  }

  listen('battery:critical', () => {
    stop()
    if (canWait()) onBatteryCritical?.()
  })
  for (const event of ['app:paused', 'app:offline'] as const) listen(event, stop)
  for (const event of ['app:active', 'app:online', 'battery:ok'] as const) listen(event, resume)

  onScreen({
    entering() {
      isShown = true
      void run(true)
    },
    leaving() {
      isShown = false
      stop()
      display.release()
    },
  })

  return { run, plan, stop, resume, waiting: readonly(waiting) }
}
