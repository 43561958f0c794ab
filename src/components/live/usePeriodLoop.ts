import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { useLiveLoop, type LoopOptions } from '@/app/useLiveLoop'
import { useGameService } from '@/components/game/GameService'
import { afterFailures } from './liveWait'

interface PeriodOptions<Found> extends LoopOptions<Found> {
  /** Milliseconds between passes once five in a row have failed; without it the loop rests then. */
  lost?: number
}

/**
 * A live loop for what belongs to a scoring period. A pass comes whenever scoring begins or ends, however long the
 * loop would rest, and when the game's dates have changed: each pass works out anew what belongs on the screen.
 * After one that throws, the next comes in 1, 2, 4, 8 and 16 minutes.
 */
export function usePeriodLoop<Found>({ pass, wait, lost, ...options }: PeriodOptions<Found>) {
  let failures = 0

  const loop = useLiveLoop<{ found: Found }>({
    ...options,
    pass: async (entered, goesOn) => ({ found: await pass(entered, goesOn) }),
    async wait(outcome, batteryFactor) {
      failures = outcome ? 0 : failures + 1
      const next = outcome
        ? await wait(outcome.found, batteryFactor)
        : (afterFailures(failures, batteryFactor) ?? (lost && lost * batteryFactor))
      const end = Math.min(next ?? Infinity, untilTurn())
      return end < Infinity ? end : undefined
    },
  })
  listen('event:game', () => loop.plan(0))
  return loop
}

/** ms until the scoring of a period begins or ends, and a moment longer. */
function untilTurn(): number {
  const { scoring, upcoming } = useGameService().getDetails()
  const turn = useDateService().next([scoring, upcoming])
  return turn ? turn + 1000 : Infinity
}
