import { readonly, shallowRef } from 'vue'
import { useSettingsService } from '@/app/settings/SettingsService'
import { listen } from './events'
import { createAwakeWish } from './keepAwake'
import { logger } from './logger'
import { onScreen } from './screen'

const log = logger('LiveLoop')

/** The shortest wait; also how soon the loop goes on after a pause or a lost connection. */
const SOON = 1000

/** A timer set for more than 24 days goes off at once, again and again. */
const LONGEST = 24 * 3_600_000

/** The display stays on for a wait of so many ms, not for a longer one. */
const AWAKE = 300_000

export interface LoopOptions<Found> {
  /**
   * One pass: asks the server and shows what is new. What it finds goes to `wait`; a pass that fails has
   * found nothing. `entered`: the screen has just come into view. A pass of several requests ends early once
   * `goesOn()` is false: the screen has gone, the phone wants rest, or another pass has begun.
   */
  pass(entered: boolean, goesOn: () => boolean): Found | Promise<Found>
  /**
   * Milliseconds to the next pass; nothing ends the loop until the screen, the phone or a call wakes it.
   * `batteryFactor` is 2 on a low battery, else 1: waits that have no fixed end are multiplied by it.
   */
  wait(found: Found | undefined, batteryFactor: number): number | undefined | Promise<number | undefined>
  /** What this loop needs besides: a sign-in, a team whose access code allows it. */
  allowed?(): boolean
  /** The member is watching: the display stays on while the next pass is near. */
  keepsAwake?: boolean
  /** The screen is seen, but nothing goes on: the battery is nearly empty. */
  exhausted?(): void
}

/**
 * Keeps a screen up to date, one pass after the other, with exactly one timer. A pass begins when the
 * screen comes into view. Nothing is planned while the screen is out of sight or the app paused, offline
 * or on its last battery; afterwards the loop goes on by itself. Call it in the setup of a screen or frame.
 */
export function useLiveLoop<Found = void>(options: LoopOptions<Found>) {
  const { pass, wait, allowed = () => true, keepsAwake = false, exhausted } = options
  const settings = useSettingsService()
  const display = createAwakeWish()
  /** The wait under way in ms; nothing while the loop rests or a pass runs. */
  const waiting = shallowRef<number>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let shown = false
  /** The next pass is the first since the screen came into view, perhaps while the app was paused. */
  let isEntry = false
  let busy = false
  /** Grows with every start and stop: a pass that was overtaken meanwhile plans nothing. */
  let turn = 0

  const batteryFactor = () => (settings.battery === 'low' ? 2 : 1)

  function stop(): void {
    clearTimeout(timer)
    display.releaseSoon()
    waiting.value = undefined
    busy = false
    turn++
  }

  /** A pass now, in place of the one that was planned. */
  async function run(entered = false): Promise<void> {
    stop()
    isEntry ||= entered
    if (!shown || settings.paused || !allowed()) return
    const own = turn
    const goesOn = () => own === turn
    busy = true
    const found = await attempt(goesOn)
    if (!goesOn()) return
    const delay = await wait(found, batteryFactor())
    if (goesOn()) plan(delay)
  }

  async function attempt(goesOn: () => boolean): Promise<Found | undefined> {
    const entered = isEntry
    isEntry = false
    try {
      return await pass(entered, goesOn)
    } catch (reason) {
      log.warn('Pass failed:', reason)
      return undefined
    }
  }

  /** The next pass in so many milliseconds, in place of the one that was planned. */
  function plan(delay?: number): void {
    stop()
    if (delay === undefined || !isSeen() || !allowed()) return
    if (settings.battery === 'critical') return exhausted?.()
    waiting.value = Math.min(Math.max(delay, SOON), LONGEST)
    timer = setTimeout(run, waiting.value)
    const isNear = waiting.value <= AWAKE && settings.battery !== 'low'
    if (keepsAwake && isNear && !settings.debug) display.hold()
  }

  const isSeen = () => shown && !settings.paused && settings.online

  function resume(): void {
    if (waiting.value === undefined && !busy) plan(SOON * batteryFactor())
  }

  listen('battery:critical', () => {
    stop()
    if (isSeen()) exhausted?.()
  })
  for (const event of ['app:paused', 'app:offline'] as const) listen(event, stop)
  for (const event of ['app:active', 'app:online', 'battery:ok'] as const) listen(event, resume)

  onScreen({
    entering() {
      shown = true
      void run(true)
    },
    leaving() {
      shown = false
      stop()
      display.release()
    },
  })

  return { run, plan, stop, resume, waiting: readonly(waiting) }
}
