import { computed, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useGoUp } from '@/app/back'
import { counted } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { openTapped } from '@/app/openTapped'
import { Outdated } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLiveLoop } from '@/app/useLiveLoop'
import { $flash } from '@/components/flash'
import { speak } from '@/components/flash/speak'
import { CANNOT_CHECK } from '@/components/game/checkCalendar'
import { useGameService } from '@/components/game/GameService'
import { isActive, tradesFree } from '@/components/login/access'
import { useMember } from '@/components/member/useMember'
import type { Choice } from '@/components/payment/types'
import { salary } from '@/components/player/golferTexts'
import { totalOf } from '@/components/player/salaryCap'
import { checkInterval, nextCheck } from '@/components/team/lineup/calendarNotices'
import { useLineupNews } from '@/components/team/lineup/useLineupNews'
import { saveTrades } from './saveTrades'
import { trackTrades } from './trackTrades'
import { checkLineup, isFirstLineup, isPending, type TradeSlot } from './tradeRoster'
import { useTradeService } from './TradeService'
import { useTradeGuard } from './useTradeGuard'
import { useTradeTeam } from './useTradeTeam'

const log = logger('TradeCtrl')

/** Shows the lineup with its pending trades. From here the member goes on to payment, if the lineup is valid. */
export function TradeCtrl() {
  const router = useRouter()
  const goUp = useGoUp()
  const game = useGameService()
  const settings = useSettingsService()
  const trades = useTradeService()
  const { config, member, isReviewing } = useMember()
  const { teamId, team, lineup, lineupAddress, tradesAddress } = useTradeTeam()
  const { articles, newsStatus, loadNews } = useLineupNews(teamId)
  useTradeGuard()

  const isInView = useInView()

  // ------------------------------------------------------------- the lineup

  const status = ref<'loading' | 'ready' | 'failed'>('loading')
  const count = computed(() => (lineup.value?.roster ?? []).filter(isPending).length)
  const check = computed(() => lineup.value && checkLineup(lineup.value))
  const isSaving = ref(false)

  async function load(force = false): Promise<void> {
    if (!lineup.value) status.value = 'loading'
    try {
      await trades.getRoster(force)
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('No lineup:', reason)
      if (isInView()) $flash.untilOnline('Lineup retrieval failed.')
    }
    status.value = lineup.value ? 'ready' : 'failed'
    leaveWhenDone()
  }

  /**
   * Opens the normal lineup screen if no trades are pending and the lineup is valid, since there is nothing to do
   * here.
   */
  function leaveWhenDone(): void {
    if (isInView() && !isSaving.value && !count.value && check.value?.isValid) goUp(lineupAddress)
  }

  const problems = computed(() => {
    if (status.value !== 'ready') return []
    if (!count.value || config.isTrading) return check.value?.errors ?? []
    return [game.isKnown() ? 'Trading is closed.' : CANNOT_CHECK]
  })
  watch(
    () => problems.value.join('\n'),
    (text) => isInView() && (text ? $flash.error(problems.value) : $flash.clear()),
  )

  const loop = useLiveLoop({
    pass(entered) {
      const { trading, next, scoring, upcoming } = game.getDetails()
      const interval = checkInterval({
        distance: useDateService().next([trading, next, scoring, upcoming]),
        isTrading: game.isTrading(),
        isFlexTrading: !!game.isFlexTrading(),
        isScoring: game.isScoring(),
        isProtected: !!team.value?.protected,
      })
      if (entered && problems.value.length) $flash.error(problems.value)
      void load()
      void loadNews()
      return interval && nextCheck(interval.every, 0)
    },
    wait: (next) => next,
  })
  listen('event:game', () => void loop.run())
  listen('event:updateRoster', leaveWhenDone)

  // ------------------------------------------------------------- places and golfers

  /** The tapped place. Its row is highlighted until the next screen opens. */
  const activated = ref<TradeSlot['id']>()
  const canTrade = computed(() => !!config.isTrading && isActive(team.value))

  const rows = computed(() =>
    (lineup.value?.roster ?? []).map((slot) => {
      const choice = `${tradesAddress}/players/${encodeURIComponent(slot.id)}`
      return {
        slot,
        choice,
        page: slot.player && `${choice}/${encodeURIComponent(slot.player.id)}/news`,
        isTrade: isPending(slot),
        isBusy: activated.value === slot.id,
      }
    }),
  )

  function open(slot: TradeSlot, page: string): void {
    activated.value = slot.id
    openTapped(router, page, () => (activated.value = undefined))
  }

  function cancelTrade(slot: TradeSlot): void {
    $flash()
    trades.reset(slot.id)
  }

  function cancelAllTrades(): void {
    trades.reset()
    trackTrades('cancel')
    goUp(lineupAddress)
  }

  // ------------------------------------------------------------- payment

  /** True once the server has refused to save a new team's first golfers without payment. Normally they are free. */
  let firstLineupCosts = false

  /**
   * Opens the payment screen. If there is nothing to choose, for example because trades are free, saves the lineup at
   * once.
   */
  async function choosePayment(): Promise<void> {
    if (!check.value?.isValid || !count.value || isSaving.value) return
    const isFirst = !firstLineupCosts && isFirstLineup(lineup.value!.roster)
    const savesHere = isReviewing.value || tradesFree(team.value) || isFirst
    if (savesHere && !settings.online) return $flash.untilOnline('Not connected.')
    const choice = (): Choice => {
      if (game.isFreeTrading() || tradesFree(team.value)) return { means: 'free' }
      return isFirst || (member.value?.trades ?? 0) >= count.value ? { means: 'prepaid' } : {}
    }
    if (savesHere && choice().means) return save(choice, isFirst)
    void router.push(`${tradesAddress}/payment`)
  }

  async function save(choice: () => Choice, isFirst: boolean): Promise<void> {
    isSaving.value = true
    const { address, refused } = await saveTrades(choice).finally(() => (isSaving.value = false))
    if (refused && isFirst) firstLineupCosts = true
    if (address) void router.replace(address)
    else leaveWhenDone()
  }

  onScreen({
    entering: () => (activated.value = undefined),
    shown() {
      trackTrades()
      // The member comes here after picking a golfer. Tell screen readers that the trade is now pending.
      if (count.value) speak(`${counted(count.value, 'roster trade')} pending.`)
    },
    left: () => (activated.value = undefined),
  })

  return {
    team,
    lineup,
    lineupAddress,
    /** For example "Week 13" or "Round 2". */
    period: computed(() => {
      const round = game.isPlayoffs()
      if (!config.isTrading) return undefined
      if (round) return `Round ${round}`
      return typeof config.isTrading === 'number' ? `Week ${config.isTrading}` : undefined
    }),
    status,
    rows,
    canTrade,
    isSaving,
    open,
    cancelTrade,
    cancelAllTrades,
    total: computed(() => salary(totalOf(lineup.value?.roster ?? []))),
    canGoOn: computed(() => canTrade.value && count.value > 0 && !!check.value?.isValid),
    isReviewing,
    choosePayment,
    retry: () => load(true),
    articles,
    newsStatus,
    async doRefresh() {
      await Promise.all([load(true), loadNews(true)])
      trackTrades()
    },
  }
}
