import { ref } from 'vue'
import { MINUTE } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { markChanged, type Changes } from '@/app/markChanged'
import { says } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { followTournaments, isPlayed, type RunningTournament } from '@/components/live/liveTournaments'
import { useNextCheck, type CheckResult } from '@/components/live/useNextCheck'
import { useMember } from '@/components/member/useMember'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import type { LoadedReport } from './useLoadedReport'

/** If a live feed comes this many ms later than expected, the points on the screen no longer count as live. */
const LATE = 5000

/** The fields that all live feeds have. A live feed is a small server reply with the newest points. */
export interface Feed {
  /** The tournaments that are being played. */
  event: ScheduleEvent[]
  /** When the server's reply arrived, in ms on the device's clock. */
  arrived: number
  /** True if the server can't be reached, so that this is an older, cached copy. */
  isOld: boolean
}

export interface Followed {
  changes: Changes
  /** False if the feed has a team or golfer that isn't on the screen. The whole report must then be loaded again. */
  matches: boolean
}

/** What a screen provides to show its live feed. */
export interface FeedSource<Live extends Feed> {
  findFeed(force: boolean): Promise<Live>
  /** Copies points from a live feed into the records on the screen. */
  followFeed(feed: Live, isPlayed: boolean): Followed
  /** Called when no tournament is played. Removes green rings and golfers' results, such as "T12". */
  endPlay?(): void
  /** Called when no feed has arrived for a while. Removes green rings, but keeps the last results. */
  endLive?(): void
  /** ms between two checks while a tournament is played. */
  waitInPlay?: number
  /**
   * True if changes in the first live feed after a report aren't highlighted. The report may be from last night, so
   * nearly all points would be.
   */
  startsQuietly?: boolean
}

/** Updates the report on a screen with the points from the live feed. */
export function useLiveFeed<Live extends Feed>(
  report: LoadedReport,
  {
    findFeed,
    followFeed,
    endPlay = () => {},
    endLive = () => {},
    waitInPlay,
    startsQuietly,
  }: FeedSource<Live>,
  isInView: () => boolean,
) {
  const { toggledrag } = useMember()
  const { schedule, untilNextCheck } = useNextCheck(waitInPlay)
  /** The tournaments that are being played or have just ended. */
  const tournaments = ref<RunningTournament[]>([])
  /** True if no feed has arrived for a while, so that the points aren't live. */
  const isStalled = ref(false)
  let stalling: ReturnType<typeof setTimeout> | undefined
  /** True if the last feed had teams or golfers that the report lacks. */
  let isMismatch = false
  /** When the last feed arrived, and for which version of the report. */
  let arrivedAt = 0
  let version: number | undefined

  /** Requests the live feed once and shows it. Throws if the request fails. */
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
      // If no live feed has arrived for a while, load the whole report again.
      isMismatch = isStalled.value
      version = asked
      throw reason
    }
  }

  /** Returns a feed that isn't older than the report. Otherwise the points on the screen would go back. */
  async function find(force: boolean): Promise<Live> {
    const feed = await findFeed(force)
    return !feed.isOld && feed.arrived < report.arrivedAt() ? findFeed(true) : feed
  }

  function isNew({ arrived }: Live): boolean {
    const isShown = version === report.version() && arrived <= arrivedAt
    return !isShown && arrived >= report.arrivedAt()
  }

  /** Shows a feed. Returns whether any points have changed. */
  function follow(feed: Live): boolean {
    isStalled.value = feed.isOld
    const event = feed.isOld ? [] : feed.event
    const since = feed.arrived - (arrivedAt || feed.arrived)
    if (!feed.isOld) tournaments.value = followTournaments(tournaments.value, event, since)
    // While tournaments are shown, turn off the swipe for the side menu: the member swipes sideways to see more
    // tournaments.
    toggledrag.value = !tournaments.value.length
    schedule.follow(event)
    const isOn = isPlayed(tournaments.value)
    if (!isOn) endPlay()
    const { changes, matches } = followFeed(feed, isOn)
    if (feed.isOld) endLive()
    if (!startsQuietly || version === report.version()) markChanged(changes)
    isMismatch = !matches
    arrivedAt = feed.arrived
    version = report.version()
    clearTimeout(stalling)
    if (isOn && !feed.isOld) stallIn(MINUTE + LATE)
    return changes.size > 0
  }

  listen('app:offline', () => stallIn(0))
  // Back online, show the cached live feed again, so that its points are marked as live.
  listen('app:online', () => (version = undefined))

  /** Ends live scoring on this screen: no tournament is played, or the team has no access. */
  function stop(): void {
    clearTimeout(stalling)
    isStalled.value = false
    tournaments.value = []
    toggledrag.value = true
    endPlay()
  }

  /** After this wait in ms, the screen no longer marks its points as live. They stay visible. */
  function stallIn(wait: number): void {
    clearTimeout(stalling)
    stalling = setTimeout(() => {
      // When the member opens the screen again, it loads a new feed at once. It can't do that without a connection.
      if (!isInView() && useSettingsService().online) return
      isStalled.value = true
      endLive()
    }, wait)
  }

  return {
    tournaments,
    schedule,
    isStalled,
    check,
    stop,
    /** ms until the next check. */
    untilNextCheck: (last: Omit<Parameters<typeof untilNextCheck>[0], 'isPlayed'>) =>
      untilNextCheck({ ...last, isPlayed: tournaments.value.length > 0 }),
    isMismatch: () => isMismatch && version === report.version(),
  }
}
