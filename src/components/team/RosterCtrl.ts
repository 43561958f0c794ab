/*
 * Runs the lineup screen of one team: it loads the saved roster, turns it into rows, and works out
 * what the member may do with it. First loads, retries and refreshes go through `loadRoster`,
 * which drops pending picks and passes the roster on for notices, or hands a failure to
 * `handleFailure`. The offers, the period and the rows are computed from the team, the lineup and
 * the calendar, so they change without a new load. The trade service is shared with other screens,
 * so results that arrive out of view must not touch its picks.
 */
import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { openTapped } from '@/app/openTapped'
import { sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { useFlashService } from '@/components/flash/FlashService'
import { useGameService } from '@/components/game/GameService'
import { followsScoring, isActive, seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { usePushNotifyService } from '@/components/notify/PushNotifyService'
import { useQuickActionService } from '@/components/notify/QuickActionService'
import { useUpdateService } from '@/components/notify/UpdateService'
import { useLineupNews } from '@/components/team/lineup/useLineupNews'
import { useLineupUpgrades } from '@/components/team/lineup/useLineupUpgrades'
import { useRosterCheck } from '@/components/team/lineup/useRosterCheck'
import { restoreGolfer } from '@/components/team/trade/tradeRoster'
import {
  isAccessDenied,
  useTradeService,
  type TradeSlot,
  type TradeTeam,
} from '@/components/team/trade/TradeService'
import { useTradeLineup } from '@/components/team/trade/useTradeTeam'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { useConfirmation } from './useConfirmation'
import { useTeam } from './useTeam'

const log = logger('RosterCtrl')

/** How long the lineup highlights golfers who have just been traded into it, in ms. */
const MARKED_FOR = 5000

/** The team's lineup with news about its golfers. Trades begin here. */
export function RosterCtrl() {
  const router = useRouter()
  const isConfirmation = useConfirmation()
  const settings = useSettingsService()
  const login = useLoginService()
  const trades = useTradeService()
  const { team, teamId, address, isSelected, hasBSF } = useTeam()
  const { articles, newsStatus, loadNews } = useLineupNews(teamId)
  // Keep this before `useRosterCheck`, whose first run already calls `isInView`.
  const isInView = useInView()
  const upgrades = useLineupUpgrades(isInView)

  const lineup = useTradeLineup(teamId)
  const status = ref<'loading' | 'ready' | 'failed'>('loading')
  // A frame can stay in the background while another team is selected, and must then leave the
  // shared trades alone.
  if (isSelected()) trades.recall()

  const { calendar, showNotices } = useRosterCheck({
    isInView,
    // Passed as a function, so that the check reads the current lineup and not the one at setup.
    lineup: () => lineup.value,
    isConfirmation,
    loadRoster,
    loadNews,
    leave,
  })

  // ------------------------------------------------------------- the lineup

  async function loadRoster(force = false): Promise<void> {
    // Read this first, because the status is overwritten below before the value is used.
    const hadFailed = status.value === 'failed'
    // With a lineup on screen the status stays as it is, so a refresh doesn't replace the golfers
    // with a loading state.
    if (!lineup.value) status.value = 'loading'
    try {
      const loaded = await trades.getRoster(force)
      status.value = 'ready'
      // The member may have gone on to another screen or team during the request. Going on would
      // cancel picks made there.
      if (!isInView() || !sameId(loaded.id, teamId)) return
      // Loading works again, so remove the error notice.
      if (hadFailed) $flash.clear()
      const isChanged = dropTrades(loaded)
      // The timer gets the roster itself, so it clears the marks on this object even if another
      // lineup has been loaded by then.
      if (isChanged || isConfirmation) setTimeout(unmark, MARKED_FOR, loaded)
      void showNotices(isChanged ? undefined : loaded)
    } catch (reason) {
      // An outdated request counts neither as success nor as failure, and the status keeps its
      // value.
      if (!(reason instanceof Outdated)) await handleFailure(reason)
    }
  }

  /** Cancels pending trades, since this screen doesn't show them. Returns true if any places are highlighted. */
  function dropTrades(loaded: TradeTeam): boolean {
    for (const slot of loaded.roster) {
      // Keep the golfer before `restoreGolfer` can change the place. A place that was empty gets
      // no highlight here.
      const before = slot.player
      if (restoreGolfer(slot) && before) slot.changed = true
    }
    // Also counts marks that were on the roster before the loop, not only those set in it.
    return loaded.roster.some(({ changed }) => changed)
  }

  function unmark({ roster }: TradeTeam): void {
    for (const slot of roster) delete slot.changed
  }

  async function handleFailure(reason: unknown): Promise<void> {
    log.warn('No lineup:', reason)
    status.value = 'failed'
    // This comes before the check for `isInView`, so a team without access is deselected even when
    // the screen is in the background.
    if (isAccessDenied(reason)) {
      try {
        await login.reload()
      } catch (failure) {
        // If the sign-in has ended, the member has already seen a notice about it.
        return log.warn('Member not loaded:', failure)
      }
      // Deselects only this team. If the member has selected another one, that choice stays.
      if (sameId(settings.get('teamid'), teamId)) login.setTeam(false)
      return leave(true)
    }
    // Out of view no notice appears, but the status remains "failed" and the screen can still
    // offer a retry.
    if (!isInView()) return
    $flash.untilOnline(settings.online ? 'Roster retrieval failed.' : 'Roster failure. Check connection.')
    useFlashService().showOnlyHere()
  }

  /** Leaves the screen when the team was deleted or isn't set up yet, or the sign-in has ended. */
  function leave(isGone = !team.value): void {
    // Without an argument, a team that is missing from the member's list counts as gone, and one
    // that is listed counts as not set up yet.
    const text = isGone ? 'Team no longer available.' : 'Team not available yet.'
    log.info(text)
    if (!isInView()) return
    if (login.isLoggedIn()) $flash.info(text)
    // Replaces the history entry, so that going back doesn't lead to this screen again.
    void router.replace(login.isLoggedIn() ? '/member/teams' : '/')
  }

  // ------------------------------------------------------------- places and golfers

  const canTrade = computed(() => !!calendar.isTrading && isActive(team.value))
  /** The tapped place. Its row is highlighted until the next screen opens. */
  const activated = ref<TradeSlot['id'] | false>(false)

  function open(slot: TradeSlot, page: string): void {
    activated.value = slot.id
    openTapped(router, page, () => (activated.value = false))
  }

  // Keeps an id with a slash or other special character within one part of the address.
  const segment = (id: string | number) => encodeURIComponent(id)

  // Before the first load there is no lineup and the list is empty. For golfer 33010 in B1, `page`
  // ends in /roster/players/B1/33010/news while trades are open, otherwise in
  // /roster/player/33010/news. An empty place has no `page`, but still a `choice`.
  const rows = computed(() =>
    (lineup.value?.roster ?? []).map((slot) => {
      const place = `${address}/roster/players/${segment(slot.id)}`
      const page = canTrade.value ? `${place}/` : `${address}/roster/player/`
      return {
        slot,
        /** The address of the list in which the member picks a golfer for this place. */
        choice: place,
        page: slot.player && `${page}${segment(slot.player.id)}/news`,
        isBusy: activated.value === slot.id,
      }
    }),
  )

  /** For example "Week 13" or "Round 2". */
  const period = computed(() => {
    const { isTrading, playoffs } = calendar
    if (!isTrading) return undefined
    // The round goes before the week: `playoffs` of 1 gives "Round 1" even if `isTrading` is a
    // number. Without playoffs, 13 gives "Week 13", and a plain true gives no name.
    if (playoffs) return `Round ${playoffs}`
    return typeof isTrading === 'number' ? `Week ${isTrading}` : undefined
  })

  // ------------------------------------------------------------- upgrades

  const canUpgrade = computed(
    () => upgrades.isOffered.value && !!team.value?.code && !followsScoring(team.value),
  )
  // `hasBSF` finds nothing until the store has sent its products, so this offer can appear later
  // than the rest of the screen.
  const canProtect = computed(
    () =>
      upgrades.isOffered.value &&
      seesLiveScores(team.value) &&
      !team.value?.protected &&
      !calendar.playoffs &&
      rows.value.length > 0 &&
      !!hasBSF(),
  )

  // ------------------------------------------------------------- each time the screen is entered

  onScreen({
    entering: () => (activated.value = false),
    shown() {
      if (!isConfirmation) void upgrades.checkPurchases()
      track()
      startServices()
    },
    // Cleared on leaving as well as on entering, so no row is still highlighted when the member
    // comes back.
    left: () => (activated.value = false),
  })
  listen('event:unusedPurchase', () => void upgrades.checkPurchases())
  listen('app:upgrade', () => useUpdateService().showPrompt())

  function startServices(): void {
    useQuickActionService().update()
    const push = usePushNotifyService()
    // This runs each time the screen is shown, hence the check. A failed start is only logged and
    // is tried again next time if the service still isn't initialized.
    if (!push.isInitialized()) push.init().catch((reason) => log.debug('[INIT] Notifications:', reason))
  }

  function track(): void {
    const { url } = useGameService().getDetails()
    if (url) useAnalyticsService().trackView({ location: `${url}/team/${teamId}/`, title: team.value?.name })
  }

  async function doRefresh(): Promise<void> {
    // `loadRoster` deals with load errors itself, so a failed roster doesn't keep the purchases
    // from being checked.
    await Promise.all([loadRoster(true), loadNews(true)])
    void upgrades.checkPurchases(true)
    track()
  }

  return {
    team,
    period,
    lineup,
    status,
    rows,
    canTrade,
    open,
    retry: () => loadRoster(true),
    articles,
    newsStatus,
    doRefresh,
    doRefreshNews: () => loadNews(true),
    canUpgrade,
    canProtect,
    offer: upgrades.offer,
    promptForUpgrade: upgrades.promptForUpgrade,
    answerOffer: upgrades.answer,
    benchsafe: `${address}/autosub`,
  }
}
