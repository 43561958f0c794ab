import { MINUTE } from '@/app/clock/calendar'

/** The facts that decide when the report on a screen is loaded again. */
export interface ReportSituation {
  /** The period shown; 0 for none. */
  week: number
  /** The period that belongs on the screen: the one in its address, else the latest that the team may see. */
  wantedWeek: number
  /** The address names the period, so a new one doesn't take its place. */
  isFixed: boolean
  /** A new period has begun since the report was loaded. */
  isNewPeriod: boolean
  /** The period shown is being scored. */
  isScored: boolean
  /** The team may see live scores. */
  seesLive: boolean
  /** The live feed names teams or golfers that the report lacks, or has failed for long. */
  isMismatch: boolean
  /** The stored report is no longer fresh. */
  isExpired: boolean
  /** The server had no report yet. */
  isEmpty: boolean
  /** ms since the report was requested. */
  sinceRequest: number
  /** ms until the server builds new reports. */
  untilReports?: number
  /** Waits are multiplied by this: 2 on a low battery, else 1. */
  batteryFactor: number
}

interface Reload {
  /** Load the report after this many ms. */
  after: number
  /** Ask the server even if the stored report is fresh. */
  force: boolean
}

/** When to load the report again; undefined while live feeds keep it up to date. */
export function nextReload(now: ReportSituation): Reload | undefined {
  const rest = (wait: number) => Math.max(wait - now.sinceRequest, 0)
  if (!now.wantedWeek) return undefined
  if (now.isNewPeriod && !now.isFixed) return { after: 0, force: false }
  // The server still answers with an earlier period. The stored answer is about as old as this wait, so it may still
  // count as fresh: ask the server in any case.
  if (now.week !== now.wantedWeek) return { after: rest(30 * MINUTE), force: true }
  if (now.isMismatch) return { after: rest(5 * MINUTE) * now.batteryFactor, force: true }
  if (now.isExpired || now.isEmpty) return { after: rest(5 * MINUTE), force: false }
  const isLive = now.isScored && now.seesLive
  if (isLive || now.untilReports === undefined || (now.isFixed && !now.isScored)) return undefined
  return { after: Math.max(now.untilReports, 0), force: now.isScored }
}
