import { withTimeout } from '@/bridge/withTimeout'

/**
 * How long the app waits for the phone's answers at launch, in ms. If no screen appears within ten seconds, the phone
 * takes new page content for broken and returns to the original.
 */
const PATIENCE = 4000

/** Undefined if the phone fails or doesn't answer in time: the app must start all the same. */
export const atStart = <T>(answer: Promise<T>): Promise<T | undefined> =>
  withTimeout(PATIENCE, answer).catch(() => undefined)
