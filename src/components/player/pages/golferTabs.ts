import type { PlayerBio } from '@/components/player/readBio'

/** The tabs of a golfer's page. "stats" has both the schedule and the results. */
export type Section = 'overview' | 'news' | 'stats'

type Known = Pick<PlayerBio, 'stats' | 'news'> & { schedule: unknown[] }

/** Returns the tabs that have content. The overview compares periods, so it is left out if there is only one. */
export function sectionsOf({ stats, schedule }: Known): Section[] {
  if (stats.length > 1) return ['overview', 'news', 'stats']
  return stats.length || schedule.length ? ['news', 'stats'] : ['news']
}

/** The tab that is open at first. */
export function firstSection(known: Known): Section {
  const [first] = sectionsOf(known)
  return first === 'news' && !known.news.length && known.schedule.length ? 'stats' : first!
}
