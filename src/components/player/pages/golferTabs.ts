import type { PlayerBio } from '@/components/player/readBio'

/** Parts of a golfer's page. The one with the schedule has his periods, too. */
export type Section = 'overview' | 'news' | 'stats'

type Known = Pick<PlayerBio, 'stats' | 'news'> & { schedule: unknown[] }

/** An overview of a single period would have nothing to compare. */
export function sectionsOf({ stats, schedule }: Known): Section[] {
  if (stats.length > 1) return ['overview', 'news', 'stats']
  return stats.length || schedule.length ? ['news', 'stats'] : ['news']
}

/** The one to begin with, until the member chooses. */
export function firstSection(known: Known): Section {
  const [first] = sectionsOf(known)
  return first === 'news' && !known.news.length && known.schedule.length ? 'stats' : first!
}
