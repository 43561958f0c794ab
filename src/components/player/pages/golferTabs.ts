import type { PlayerBio } from '@/components/player/readBio'

/** The parts of a golfer's page. 'stats' shows both the schedule and the results. */
export type Section = 'overview' | 'news' | 'stats'

type Known = Pick<PlayerBio, 'stats' | 'news'> & { schedule: unknown[] }

/** Leave out the overview when there is only one period: there is nothing to compare. */
export function sectionsOf({ stats, schedule }: Known): Section[] {
  if (stats.length > 1) return ['overview', 'news', 'stats']
  return stats.length || schedule.length ? ['news', 'stats'] : ['news']
}

/** The part that opens first. */
export function firstSection(known: Known): Section {
  const [first] = sectionsOf(known)
  return first === 'news' && !known.news.length && known.schedule.length ? 'stats' : first!
}
