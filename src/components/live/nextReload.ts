import { MINUTE } from '@/app/clock/calendar'

/** What the scores on the screen are, and what they should be. */
export interface Situation {
  /** Period shown; 0 for none. */
  week: number
  /** Period that belongs on the screen: that of its address, else the latest that the team may see. */
  wanted: number
  /** The address names it. */
  isFixed: boolean
  /** Another period has begun since the scores were loaded. */
  isNewPeriod: boolean
  /** The period shown is being scored. */
  isScored: boolean
  /** The team sees that as it happens. */
  seesLive: boolean
  /** The live feed knows teams or golfers that aren't on the screen. */
  isUnfit: boolean
  /** The stored scores are no longer fresh. */
  isExpired: boolean
  /** ms since the scores were asked for. */
  since: number
  /** ms until the server makes its reports anew. */
  reports?: number
  /** 2 on a low battery, else 1. */
  batteryFactor: number
}

interface Reload {
  /** In so many ms. */
  after: number
  /** The stored scores won't do. */
  force: boolean
}

/** When the scores must be loaded anew, beside what live feeds change in them; nothing when they stand. */
export function nextReload(now: Situation): Reload | undefined {
  const rest = (wait: number) => Math.max(wait - now.since, 0)
  if (!now.wanted) return undefined
  if (now.isNewPeriod && !now.isFixed) return { after: 0, force: false }
  // The server still answers with an earlier period.
  if (now.week !== now.wanted) return { after: rest(30 * MINUTE), force: false }
  if (now.isUnfit) return { after: rest(5 * MINUTE) * now.batteryFactor, force: true }
  if (now.isExpired) return { after: rest(5 * MINUTE), force: false }
  const isLive = now.isScored && now.seesLive
  if (isLive || now.reports === undefined || (now.isFixed && !now.isScored)) return undefined
  return { after: Math.max(now.reports, 0), force: now.isScored }
}
