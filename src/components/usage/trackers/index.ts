import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import type { Tracker, TrackerFacts } from './Tracker'

const log = logger('AnalyticsService')

/** Without a measurement id nothing is recorded and the library isn't loaded. */
const hasTagLibrary = () => Boolean(import.meta.env.VITE_MEASUREMENT_ID)

const hasPageTracker = () => typeof window.trackerCommand === 'function'

/**
 * Starts the phone's own tracker, or otherwise the page's libraries. Returns an empty list when none is set up, and
 * rejects when one is but doesn't start.
 */
export async function startTrackers(facts: TrackerFacts): Promise<Tracker[]> {
  try {
    const native = await startNative(facts)
    if (native) return [native]
  } catch (reason) {
    if (!hasPageTracker() && !hasTagLibrary()) throw reason
    log.warn('[LOG] Recording from the page instead:', reason)
  }
  return [
    ...(hasPageTracker() ? [(await import('./startPageTracker')).startPageTracker(facts)] : []),
    ...(hasTagLibrary() ? [(await import('./startTagLibrary')).startTagLibrary(facts)] : []),
  ]
}

async function startNative(facts: TrackerFacts): Promise<Tracker | undefined> {
  const { tracker, eventTracker } = bridge()
  if (!tracker && !eventTracker) return undefined
  const { startTracker, startEventTracker } = await import('./native')
  return tracker ? startTracker(tracker, facts) : startEventTracker(eventTracker!, facts)
}
