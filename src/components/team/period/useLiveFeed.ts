import { ref } from 'vue'
import { MINUTE } from '@/app/clock/calendar'
import { listen } from '@/app/events'
import { markChanged, type Marked } from '@/app/markChanged'
import { says } from '@/app/readers'
import { followTournaments, isPlayed, type RunningTournament } from '@/components/live/liveTournaments'
import type { Pace } from '@/components/live/liveWait'
import { useNextLook, type Look } from '@/components/live/useNextLook'
import { useMember } from '@/components/member/useMember'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import type { LoadedReport } from './useLoadedReport'

/** Points are live for a minute, and a moment longer for a slow answer. */
const LATE = 5000

/** What every live feed tells. */
export interface Feed {
  /** Tournaments that are played. */
  event: ScheduleEvent[]
  /** When the server told it, on the device's clock. */
  arrived: number
  /** It was kept, and the server can't be reached. */
  isOld: boolean
}

export interface Followed {
  /** Records whose points have changed. */
  changed: Set<Marked>
  /** False when the feed knows a team or golfer who has no place here. */
  fits: boolean
}

export interface FeedSource<Live extends Feed> {
  /** The live feed of what is shown. */
  look(force: boolean): Promise<Live>
  /** Writes it into the records on the screen. */
  follow(feed: Live, isPlayed: boolean): Followed
  /** Nobody plays: what was said of the golfers' play no longer holds. */
  endPlay?(): void
  pace?: Pace
  /** The first feed only brings a report up to date, which may be from last night: nothing stands out then. */
  startsQuietly?: boolean
}

/** Keeps a loaded report in step with the live feed, in the records that are on the screen. */
export function useLiveFeed<Live extends Feed>(
  report: LoadedReport,
  { look: find, follow: write, endPlay = () => {}, pace, startsQuietly }: FeedSource<Live>,
  isSeen: () => boolean,
) {
  const { toggledrag } = useMember()
  const { schedule, untilLook } = useNextLook(pace)
  /** Tournaments that are played, or were until a few minutes ago. */
  const tournaments = ref<RunningTournament[]>([])
  /** The feeds have stopped, for whatever reason: the points stand still. */
  const isSilent = ref(false)
  let silence: ReturnType<typeof setTimeout> | undefined
  /** The feed names teams or golfers who have no place on the screen. */
  let isUnfit = false
  /** When the server told the last feed, and which report it was written into. */
  let arrivedAt = 0
  let version: number | undefined

  /** Asks once how things stand. Throws when there is no telling. */
  async function look(force: boolean): Promise<Look> {
    const asked = report.version()
    if (Date.now() - arrivedAt > MINUTE) expire(LATE)
    try {
      const feed = await ask(force)
      if (asked !== report.version()) return 'same'
      const isChanged = isNews(feed) && follow(feed)
      if (feed.isOld) throw new Error('Not connected.')
      return isChanged ? 'changed' : 'same'
    } catch (reason) {
      if (asked !== report.version()) return 'same'
      if (says(String(reason), ['no live stats', 'no standings', 'no longer available'])) {
        rest()
        return 'nothing'
      }
      // What can't be followed for long is loaded anew.
      isUnfit = isSilent.value
      version = asked
      throw reason
    }
  }

  async function ask(force: boolean): Promise<Live> {
    const feed = await find(force)
    // Kept from before the report came: it would set that back.
    return !feed.isOld && feed.arrived < report.arrivedAt() ? find(true) : feed
  }

  function isNews({ arrived }: Live): boolean {
    const isKnown = version === report.version() && arrived <= arrivedAt
    return !isKnown && arrived >= report.arrivedAt()
  }

  function follow(feed: Live): boolean {
    isSilent.value = feed.isOld
    const event = feed.isOld ? [] : feed.event
    tournaments.value = followTournaments(
      tournaments.value,
      event,
      feed.arrived - (arrivedAt || feed.arrived),
    )
    // Their strip scrolls sideways, too.
    toggledrag.value = !tournaments.value.length
    schedule.follow(event)
    const isOn = isPlayed(tournaments.value)
    if (!isOn) endPlay()
    const { changed, fits } = write(feed, isOn)
    if (!startsQuietly || version === report.version()) markChanged(changed)
    isUnfit = !fits
    arrivedAt = feed.arrived
    version = report.version()
    clearTimeout(silence)
    if (isOn) expire(MINUTE + LATE)
    return changed.size > 0
  }

  listen('app:offline', () => {
    expire(0)
    // The last feed may still be the newest when the connection is back.
    version = undefined
  })

  /** Nobody plays, or nobody is to know. */
  function rest(): void {
    clearTimeout(silence)
    isSilent.value = false
    tournaments.value = []
    toggledrag.value = true
    endPlay()
  }

  /** What is shown then may still be right, but nobody is to take it for live. */
  function expire(wait: number): void {
    clearTimeout(silence)
    silence = setTimeout(() => {
      if (!isSeen()) return
      isSilent.value = true
      endPlay()
    }, wait)
  }

  return {
    tournaments,
    schedule,
    isSilent,
    look,
    rest,
    /** ms to the next look. */
    untilLook: (found: Omit<Parameters<typeof untilLook>[0], 'isPlayed'>) =>
      untilLook({ ...found, isPlayed: tournaments.value.length > 0 }),
    isUnfit: () => isUnfit && version === report.version(),
  }
}
