/*
 * Combines a golfer's record, the live updates and the member's choice into the state and actions
 * of one page. `useGolfer` owns the record, `useGolferLive` changes that same object in place, and
 * the computed values here derive periods, tabs, title and pick buttons from it. A page view is
 * reported once per visit, after the screen is shown and the record has stopped loading, whichever
 * comes last. Switching tabs and refreshing report further views.
 */
import { computed, ref, watch } from 'vue'
import { count, sameId } from '@/app/readers'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { hideTabs } from '@/components/layout/useTabs'
import { isAlternative, isDisabled } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { fullname } from '@/components/player/golferTexts'
import { hasTeam } from '@/components/player/playerRecord'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import type { GolferChoice } from './golferChoice'
import { firstSection, sectionsOf, type Section } from './golferTabs'
import { readRating } from './readRating'
import { useGolfer } from './useGolfer'
import { useGolferLive } from './useGolferLive'
import { useGolferSearch } from './useGolferSearch'
import { useGolferTaps } from './useGolferTaps'
import { usePeriodStats } from './usePeriodStats'

/**
 * The `stats` section is labelled "Schedule", while addresses and page views use the key, not the
 * label.
 */
const titles: Record<Section, string> = { overview: 'Overview', news: 'News', stats: 'Schedule' }

/** The logic of a golfer's page. If `choice` is given, the member can pick the golfer here. */
export function useGolferPage(choice?: GolferChoice) {
  const { address, params, query } = usePlace()
  const { playerId = '' } = params
  const trackPath = choice?.trackPath ?? '/player/'
  const game = useGameService()
  const golfer = useGolfer(playerId, choice)
  const { shown, status } = golfer
  hideTabs()
  const live = useGolferLive(golfer, choice)

  // ------------------------------------------------------------- what is shown

  /**
   * Teams with the access code "A" (free alternative entry) or "D" (disabled) see a period only after it has ended.
   */
  const periods = computed(() => {
    const team = useLoginService().getSelectedTeam()
    if (choice?.isNewTeam || !(isAlternative(team) || isDisabled(team))) return shown.stats
    // If `hasStarted()` gives 11, week 12 is filtered out. If it gives nothing, a period being
    // scored sets the limit to 0 and hides them all, and otherwise Infinity lets every period
    // through.
    const last = game.hasStarted() || (game.isScoring() ? 0 : Infinity)
    return shown.stats.filter(({ id }) => count(id) <= last)
  })
  const rating = computed(() => readRating(shown.ratio, game))
  // Read once during setup, so unlike `rating` it doesn't change while the page exists.
  const hasRatings = !!game.hasStarted()

  const title = computed(() => {
    if (shown.player) return fullname(shown.player.name)
    return status.value === 'unknown' ? 'Golfer Not Found' : 'Golfer'
  })

  // ------------------------------------------------------------- sections

  const known = computed(() => ({ news: shown.news, schedule: shown.schedule, stats: periods.value }))
  const sections = computed<Section[]>(() =>
    // While the golfer is loading, show the tabs that most golfers have.
    status.value === 'loading' ? sectionsOf({ ...known.value, ...expected() }) : sectionsOf(known.value),
  )
  // Placeholders that override the real schedule and stats: with current period 12, one event and
  // 13 empty slots. `sections` may use this constant before its declaration because a computed
  // runs only when it is read.
  const expected = () => ({ schedule: [0], stats: Array((game.getCurrent() || 0) + 1) })
  // The cast checks nothing, so the address may hold any text. `section` uses it only if it is
  // among the available sections.
  const chosen = ref(query.section as Section | undefined)
  // An unavailable choice is kept, not cleared. A link to the news falls back to the first tab
  // while loading, and switches to the news once the record has some.
  const section = computed(() => {
    if (chosen.value && sections.value.includes(chosen.value)) return chosen.value
    return status.value === 'loading' ? sections.value[0]! : firstSection(known.value)
  })

  const addressOf = (part: Section) => `${address}?section=${part}`
  const tabs = computed(() =>
    sections.value.length > 1
      ? sections.value.map((part) => ({ title: titles[part], address: addressOf(part), section: part }))
      : [],
  )

  function showTab(to: Section): void {
    if (to === section.value) return
    // Must be set before `track()`, which reads it to build the location.
    chosen.value = to
    track()
  }

  // ------------------------------------------------------------- each time the screen is entered

  let isShown = false
  /** This visit must still be reported as a page view, once the golfer's name is known. */
  let isDue = false

  onScreen({
    entering: () => (isDue = true),
    shown() {
      isShown = true
      if (status.value !== 'loading') track()
    },
    leaving: () => (isShown = false),
  })
  // Covers a visit that began while the record was loading. `isDue` prevents a second report when
  // a later reload changes the status again.
  watch(status, (now) => isShown && isDue && now !== 'loading' && track())

  function track(): void {
    isDue = false
    const { url } = game.getDetails()
    if (!url || !playerId) return
    const { player } = shown
    // Only a section that was asked for is added: choosing stats gives `/player/33010/stats`, but
    // landing there by default gives `/player/33010/`.
    const part = chosen.value === section.value && section.value !== 'overview' ? section.value : ''
    const facts = [player?.position, player?.team].filter(Boolean).join(', ')
    useAnalyticsService().trackView({
      location: `${url}${trackPath}${playerId}/${part}`,
      title: player && fullname(player.name) + (hasTeam(player.team) ? ` (${facts})` : ''),
    })
  }

  async function doRefresh(): Promise<void> {
    $flash()
    track()
    await Promise.all([live.refresh(), choice?.refresh?.()])
  }

  // Passed as a function, so that the details use the current player and the filtered periods, not
  // those from setup.
  const stats = usePeriodStats(() => ({ player: shown.player, periods: periods.value, trackPath }))

  // ------------------------------------------------------------- picking the golfer

  const taps = useGolferTaps(choice)
  const isSelected = computed(() => sameId(choice?.selected, playerId))
  /** True if this golfer can be traded now. */
  const canTrade = computed(() => {
    // Without a `choice` this is false, so neither `canPick` nor `canReplace` can be true on a
    // plain golfer's page.
    const { player } = shown
    return !!player && !player.locked && taps.refused.value !== player.id && !!choice?.canPick(player)
  })

  // `retry` forces the same reload as `doRefresh`, but reports no page view and leaves the choice
  // alone.
  return {
    shown,
    status,
    periods,
    rating,
    hasRatings,
    title,
    sections,
    section,
    tabs,
    addressOf,
    showTab,
    doRefresh,
    retry: live.refresh,
    liveStatus: live.liveStatus,
    activated: taps.activated,
    canPick: computed(() => canTrade.value && !isSelected.value),
    canReplace: computed(() => canTrade.value && isSelected.value),
    // Needs a loaded player. `canPick` and `canReplace` are both false until there is one.
    pick: () => taps.pick(shown.player!),
    ...stats,
    ...useGolferSearch(),
  }
}
