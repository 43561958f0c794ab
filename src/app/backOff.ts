import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLiveLoop } from './useLiveLoop'

interface Situation {
  /** ms between requests while the data changed within the last hour. */
  base: number
  /** ms since the data last changed. */
  quiet: number
  /** ms since the server was last asked. */
  asked?: number
  /** The member is looking at this data, or it is changing right now. */
  watched?: boolean
  /** There are already many unread entries, so newer ones can wait. */
  plenty?: boolean
  /** True: send the next request in about a minute. A number: in this many seconds. */
  soon?: boolean | number
  /** The wait is multiplied by this: 2 on a low battery, otherwise 1. */
  batteryFactor?: number
}

/** ms until the next request. The longer nothing changes, the longer the wait. */
export function backOff({
  base,
  quiet,
  asked = 0,
  watched,
  plenty,
  soon,
  batteryFactor = 1,
}: Situation): number {
  let wait = base
  if (typeof soon === 'number') wait = soon * 1000
  else if (soon) wait = MINUTE
  else if (watched) wait = 5 * MINUTE
  else if (plenty || quiet >= 8 * HOUR) wait = 4 * HOUR
  else if (quiet >= HOUR) wait = HOUR
  return Math.max(wait * batteryFactor - Math.max(asked, 0), 1000)
}

interface Options {
  base: number
  /** Starts a request. The loop doesn't wait for its answer. */
  ask(): void
  /** A screen that is opened again within this many ms doesn't send another request. */
  fresh?: number
  /**
   * Returns whether the member watches this data or it is changing now. `quiet` is the time since its last change, in
   * ms.
   */
  watched?(quiet: number): boolean
  plenty?(): boolean
  allowed?(): boolean
}

/** A refresh loop for data that changes rarely: counts of unread news and messages, a history. */
export function useBackOff({ base, ask, fresh = 0, watched, plenty, allowed }: Options) {
  const settings = useSettingsService()
  let changedAt = 0
  let askedAt = 0

  const loop = useLiveLoop({
    pass(entered) {
      const now = Date.now()
      // A member who moves through the app is likely to look for something new, so ask often again.
      if (entered) changedAt = now
      if (entered && now - askedAt < fresh) return
      ask()
      askedAt = now
    },
    wait: () => nextWait(),
    allowed,
  })

  function nextWait(soon?: boolean | number): number {
    const now = Date.now()
    if (!changedAt || soon) changedAt = now
    const quiet = now - changedAt
    return backOff({
      base,
      quiet,
      asked: askedAt ? now - askedAt : 0,
      watched: watched?.(quiet),
      plenty: plenty?.(),
      soon,
      batteryFactor: settings.battery === 'low' ? 2 : 1,
    })
  }

  return {
    ...loop,
    /**
     * Schedules the next request: by the usual rule, in about a minute (true), or in this many seconds (a number).
     */
    next: (soon?: boolean | number) => loop.plan(nextWait(soon)),
    /** Call this when the data has changed, or now belongs to another team. */
    changed: () => void (changedAt = 0),
    /**
     * Call this when the last answer is out of date. The screen then sends a request the next time it is opened,
     * however recent the last one was.
     */
    forget: () => void (askedAt = 0),
  }
}
