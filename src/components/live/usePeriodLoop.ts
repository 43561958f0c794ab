import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { useLiveLoop, type LoopOptions } from '@/app/useLiveLoop'
import { useGameService } from '@/components/game/GameService'
import { afterFailures } from './liveWait'

interface PeriodOptions<Result> extends LoopOptions<Result> {
  /** ms between tries after more than five failures in a row. Without it, the loop gives up then. */
  waitAfterFailures?: number
}

/**
 * A live loop for a screen that shows a scoring period. It runs after the time that `wait` returns. It also runs when
 * scoring begins or ends and when the game's dates change, since the screen may have to show another period then.
 * After a failure it tries again in 1, 2, 4, 8 and 16 minutes.
 */
export function usePeriodLoop<Result>({ pass, wait, waitAfterFailures, ...options }: PeriodOptions<Result>) {
  let failures = 0

  const loop = useLiveLoop<{ result: Result }>({
    ...options,
    pass: async (entered, isCurrent) => ({ result: await pass(entered, isCurrent) }),
    async wait(outcome, batteryFactor) {
      failures = outcome ? 0 : failures + 1
      const next = outcome
        ? await wait(outcome.result, batteryFactor)
        : (afterFailures(failures, batteryFactor) ?? (waitAfterFailures && waitAfterFailures * batteryFactor))
      const soonest = Math.min(next ?? Infinity, untilScoringChanges())
      return soonest < Infinity ? soonest : undefined
    },
  })
  listen('event:game', () => loop.plan(0))
  return loop
}

/** ms until a second after scoring next begins or ends. */
function untilScoringChanges(): number {
  const { scoring, upcoming } = useGameService().getDetails()
  const change = useDateService().next([scoring, upcoming])
  return change ? change + 1000 : Infinity
}
