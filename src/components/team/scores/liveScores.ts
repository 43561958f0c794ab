import { ref } from 'vue'
import { markChanged } from '@/app/changeMarks'
import { logger } from '@/app/logger'
import { list, says } from '@/app/readers'
import { useGameService } from '@/components/game/GameService'
import { samePeriod } from '@/components/game/windows'
import { useLiveStatsService, type LiveFeed } from '@/components/live/LiveStatsService'
import { followTournaments, isPlayed, type RunningTournament } from '@/components/live/liveTournaments'
import { beforeEnd, liveWait } from '@/components/live/liveWait'
import { useWeekSchedule } from '@/components/live/weekSchedule'
import { useMember } from '@/components/member/useMember'
import { MINUTE } from '@/components/settings/calendar'
import { useDateService } from '@/components/settings/DateService'
import { endPlay, lineupOf } from './lineups'
import { followFeed } from './matchup'
import type { LoadedMatchup } from './useMatchup'

const log = logger('BoxscoreCtrl')

/** Points are live for a minute, and a moment longer for a slow answer. */
const LATE = 5000

/** Keeps a matchup in step with the live feed, in the records that are on the screen. */
export function useLiveScores(matchup: LoadedMatchup, isSeen: () => boolean) {
  const { shown } = matchup
  const dates = useDateService()
  const { toggledrag } = useMember()
  const schedule = useWeekSchedule()
  /** Tournaments that are played, or were until a few minutes ago. */
  const tournaments = ref<RunningTournament[]>([])
  /** The feeds have stopped, for whatever reason: the points stand still. */
  const isSilent = ref(false)
  let silence: ReturnType<typeof setTimeout> | undefined
  /** The feed names teams or golfers who have no place on the screen. */
  let isUnfit = false
  /** When the server told the last feed, and which matchup it was written into. */
  let toldAt = 0
  let version: number | undefined
  /** Looks since points changed; has there been a first one? */
  let looks = 0
  let isSettled = false

  /** Asks once how things stand; true when that changed points. */
  async function look(force: boolean): Promise<boolean> {
    const asked = matchup.version()
    looks++
    if (Date.now() - toldAt > MINUTE) expire(LATE)
    const feed = await find(force)
    if (asked !== matchup.version()) return false
    if (feed && isNews(feed)) return follow(feed)
    // What can't be followed for long is loaded anew.
    isUnfit = isSilent.value
    version = asked
    return false
  }

  async function find(force: boolean): Promise<LiveFeed | undefined> {
    const { findByTeamId } = useLiveStatsService()
    try {
      let feed = await findByTeamId(shown.other, shown.week, force)
      // Kept from before the lineups came: it would set them back.
      if (!feed.isOld && feed.arrived < matchup.toldAt()) {
        feed = await findByTeamId(shown.other, shown.week, true)
      }
      const hasGolfers = shown.teams.some((team) => lineupOf(team).length > 0)
      if (hasGolfers && !feed.player.length) throw new Error('No live stats available.')
      return feed
    } catch (reason) {
      log.warn('Nothing live:', reason)
      if (says(String(reason), ['no live stats', 'no longer available'])) rest()
      return undefined
    }
  }

  function isNews({ arrived }: LiveFeed): boolean {
    const isKnown = version === matchup.version() && arrived <= toldAt
    return !isKnown && arrived >= matchup.toldAt()
  }

  function follow(feed: LiveFeed): boolean {
    isSilent.value = feed.isOld
    const event = feed.isOld ? [] : feed.event
    tournaments.value = followTournaments(tournaments.value, event, feed.arrived - (toldAt || feed.arrived))
    // Their strip scrolls sideways, too.
    toggledrag.value = !tournaments.value.length
    schedule.follow(event)
    const isOn = isPlayed(tournaments.value)
    if (!isOn) endPlay(shown.teams)
    const { changed, fits } = followFeed(shown, feed, isOn)
    markChanged(changed)
    matchup.followed(feed.arrived)
    isUnfit = !fits
    toldAt = feed.arrived
    version = matchup.version()
    clearTimeout(silence)
    if (isOn) expire(MINUTE + LATE)
    if (changed.size) looks = 0
    return changed.size > 0
  }

  /** Nothing is live any more. */
  function rest(): void {
    tournaments.value = []
    endPlay(shown.teams)
  }

  /** What is shown then may still be right, but nobody is to take it for live. */
  function expire(wait: number): void {
    clearTimeout(silence)
    silence = setTimeout(() => {
      if (!isSeen()) return
      isSilent.value = true
      endPlay(shown.teams)
    }, wait)
  }

  /** ms to the next look. `reports`: until the server makes its reports anew. */
  async function untilLook(isChanged: boolean, reports: number, calm: number): Promise<number> {
    const { week } = shown
    const moment = { isPlayed: tournaments.value.length > 0, isChanged, looks, isSettled, calm }
    isSettled = true
    const loading = schedule.load(week).catch((reason) => {
      log.warn('No schedule:', reason)
      return false
    })
    // The calendar counts only while nothing happens.
    const isLoaded = moment.isPlayed || isChanged || (await loading)
    const tee = schedule.nextTee()
    const wait = liveWait({
      ...moment,
      tee: isLoaded ? (tee ? dates.diff(tee) : undefined) : 'unknown',
      isToday: tee?.startsWith(dates.getTodaysDate()),
      reports,
    })
    const { scoring } = useGameService().getDetails()
    const end = list(scoring).find(({ PERIOD }) => samePeriod(PERIOD, week))?.END_DATE
    return end ? beforeEnd(wait, dates.diff(end)) : wait
  }

  return {
    tournaments,
    schedule,
    isSilent,
    look,
    rest,
    untilLook,
    isUnfit: () => isUnfit && version === matchup.version(),
  }
}
