import { useSettingsService } from '@/app/settings/SettingsService'
import { useLiveLoop } from './useLiveLoop'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

interface Situation {
  /** The wait while something changed within the last hour. */
  base: number
  /** ms since the data last changed. */
  quiet: number
  /** ms since the server was last asked. */
  asked?: number
  /** The member is looking at these data, or they are in motion. */
  watched?: boolean
  /** There is more that is new than the member will get to soon. */
  plenty?: boolean
  /** A pass is asked for: in a minute (true), or in so many seconds. */
  soon?: boolean | number
  /** 2 on a low battery. */
  batteryFactor?: number
}

/** The longer nothing changes, the less often the server is asked. Milliseconds to the next time. */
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
  /** Begins to ask the server; its answers come when they come. */
  ask(): void
  /** A screen that comes into view asks nothing when the last time was less than so many ms ago. */
  fresh?: number
  /** `quiet`: ms since the last change. */
  watched?(quiet: number): boolean
  plenty?(): boolean
  allowed?(): boolean
}

/** A live loop for what changes now and then: counts of news and messages, a history. */
export function useBackOff({ base, ask, fresh = 0, watched, plenty, allowed }: Options) {
  const settings = useSettingsService()
  let changedAt = 0
  let askedAt = 0

  const loop = useLiveLoop({
    pass(entered) {
      const now = Date.now()
      // Who moves about in the app is waiting for news.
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
    /** Plans the next time anew: by the rule, in about a minute (true), or in so many seconds. */
    next: (soon?: boolean | number) => loop.plan(nextWait(soon)),
    /** The data have changed; also when they are those of another team. */
    changed: () => void (changedAt = 0),
  }
}
