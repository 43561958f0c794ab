import { hasTagLibrary, startTagLibrary } from './tagLibrary'
import type { Tracker, TrackerFacts } from './Tracker'

/** Starts what this device records with: nothing, where nothing is set up. Rejects when the start failed. */
export async function startTrackers(facts: TrackerFacts): Promise<Tracker[]> {
  return hasTagLibrary() ? [startTagLibrary(facts)] : []
}
