import { within } from '@/bridge/within'

/**
 * In ms. The app opens only after the phone has told the facts that it needs. After ten seconds the phone would take new
 * page content for broken.
 */
const PATIENCE = 4000

/** Undefined if the phone fails or doesn't answer in time: the app must start all the same. */
export const atStart = <T>(answer: Promise<T>): Promise<T | undefined> =>
  within(PATIENCE, answer).catch(() => undefined)
