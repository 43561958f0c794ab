import { ref } from 'vue'
import { MINUTE } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { markChanged, type Changes } from '@/app/markChanged'
import { says } from '@/app/readers'
import { followTournaments, isPlayed, type RunningTournament } from '@/components/live/liveTournaments'
import { useNextCheck, type CheckResult } from '@/components/live/useNextCheck'
import { useMember } from '@/components/member/useMember'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import type { LoadedReport } from './useLoadedReport'

/** ms that a feed may be late before its points no longer count as live. */
const LATE = 5000

/** The fields that all live feeds have. */
export interface Feed {
  /** Tournaments in play. */
  event: ScheduleEvent[]
  /** When the feed came from the server, on the device's clock. */
  arrived: number
  /** A stored copy, since the server can't be reached. */
  isOld: boolean
}

export interface Followed {
  changes: Changes
  /** False when the feed has a team or golfer that the report lacks, so that the report must be loaded again. */
  matches: boolean
}

/** How a screen gets its live feed and shows it. */
export interface FeedSource<Live extends Feed> {
  findFeed(force: boolean): Promise<Live>
  /** Writes a feed into the records on the screen. */
  followFeed(feed: Live, isPlayed: boolean): Followed
  /** Removes the signs of play from the golfers on the screen. */
  endPlay?(): void
  /** ms between checks while a tournament is played. */
  waitInPlay?: number
  /** Marks no changes of the first feed after a report: the report may be from last night. */
  startsQuietly?: boolean
}

/** Keeps the report on a screen up to date with the live feed. */
export function useLiveFeed<Live extends Feed>(
  report: LoadedReport,
  { findFeed, followFeed, endPlay = () => {}, waitInPlay, startsQuietly }: FeedSource<Live>,
  isInView: () => boolean,
) {
  const { toggledrag } = useMember()
  const { schedule, untilNextCheck } = useNextCheck(waitInPlay)
  /** Tournaments in play, or just over. */
  const tournaments = ref<RunningTournament[]>([])
  /** No feed has come for a while: the points on the screen aren't live. */
  const isStalled = ref(false)
  let stalling: ReturnType<typeof setTimeout> | undefined
  /** The last feed didn't match the report. */
  let isMismatch = false
  /** When the last feed came from the server, and the version of the report that it was written into. */
  let arrivedAt = 0
  let version: number | undefined

  /** Asks for the feed once and shows it. Throws when it can't be had. */
  async function check(force: boolean): Promise<CheckResult> {
    const asked = report.version()
    if (Date.now() - arrivedAt > MINUTE) stallIn(LATE)
    try {
      const feed = await find(force)
      if (asked !== report.version()) return 'unchanged'
      const isChanged = isNew(feed) && follow(feed)
      if (feed.isOld) throw new Error('Not connected.')
      return isChanged ? 'changed' : 'unchanged'
    } catch (reason) {
      if (asked !== report.version()) return 'unchanged'
      if (says(String(reason), ['no live stats', 'no standings', 'no longer available'])) {
        stop()
        return 'no play'
      }
      // Without feeds for so long, the report must be loaded again.
      isMismatch = isStalled.value
      version = asked
      throw reason
    }
  }

  /** A stored feed that is older than the report would set the points back: asks for a new one then. */
  async function find(force: boolean): Promise<Live> {
    const feed = await findFeed(force)
    return !feed.isOld && feed.arrived < report.arrivedAt() ? findFeed(true) : feed
  }

  function isNew({ arrived }: Live): boolean {
    const isShown = version === report.version() && arrived <= arrivedAt
    return !isShown && arrived >= report.arrivedAt()
  }

  /** True when points have changed. */
  function follow(feed: Live): boolean {
    isStalled.value = feed.isOld
    const event = feed.isOld ? [] : feed.event
    const since = feed.arrived - (arrivedAt || feed.arrived)
    tournaments.value = followTournaments(tournaments.value, event, since)
    // Their strip scrolls sideways, which must not pull the side menu open.
    toggledrag.value = !tournaments.value.length
    schedule.follow(event)
    const isOn = isPlayed(tournaments.value)
    if (!isOn) endPlay()
    const { changes, matches } = followFeed(feed, isOn)
    if (!startsQuietly || version === report.version()) markChanged(changes)
    isMismatch = !matches
    arrivedAt = feed.arrived
    version = report.version()
    clearTimeout(stalling)
    if (isOn) stallIn(MINUTE + LATE)
    return changes.size > 0
  }

  listen('app:offline', () => stallIn(0))
  // Forget which feed was shown, so that the stored one is shown again, now as live.
  listen('app:online', () => (version = undefined))

  /** There is no play to show, or the team may not see it. */
  function stop(): void {
    clearTimeout(stalling)
    isStalled.value = false
    tournaments.value = []
    toggledrag.value = true
    endPlay()
  }

  /** The points stay on the screen, but no longer as live ones. */
  function stallIn(wait: number): void {
    clearTimeout(stalling)
    stalling = setTimeout(() => {
      if (!isInView()) return
      isStalled.value = true
      endPlay()
    }, wait)
  }

  return {
    tournaments,
    schedule,
    isStalled,
    check,
    stop,
    /** Milliseconds until the next check. */
    untilNextCheck: (last: Omit<Parameters<typeof untilNextCheck>[0], 'isPlayed'>) =>
      untilNextCheck({ ...last, isPlayed: tournaments.value.length > 0 }),
    isMismatch: () => isMismatch && version === report.version(),
  }
}
