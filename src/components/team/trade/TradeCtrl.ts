import { computed, ref, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useGoUp } from '@/app/back'
import { useDateService } from '@/app/clock/DateService'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { Outdated } from '@/app/request'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useLiveLoop } from '@/app/useLiveLoop'
import { $flash } from '@/components/flash'
import { useGameService } from '@/components/game/GameService'
import { isActive, tradesFree } from '@/components/login/access'
import { useMember } from '@/components/member/useMember'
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

/** The lineup as it would be: who comes and goes, whether it may be saved, and the way to pay for it. */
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

  let visible = false
  onScreen({ entering: () => (visible = true), leaving: () => (visible = false) })

  // ------------------------------------------------------------- the lineup

  const status = ref<'loading' | 'ready'>('loading')
  const count = computed(() => (lineup.value?.roster ?? []).filter(isPending).length)
  const check = computed(() => lineup.value && checkLineup(lineup.value))
  const isSaving = ref(false)

  async function load(force = false): Promise<void> {
    try {
      await trades.getRoster(force)
    } catch (reason) {
      if (reason instanceof Outdated) return
      log.warn('No lineup:', reason)
      if (visible) $flash.error('Lineup retrieval failed.')
    }
    status.value = 'ready'
    goOn()
  }

  /** Without trades and without a fault there is nothing to do here. */
  function goOn(): void {
    if (visible && !isSaving.value && !count.value && check.value?.isValid) goUp(lineupAddress)
  }

  const problems = computed(() => {
    if (status.value !== 'ready') return []
    return count.value && !config.isTrading ? ['Trading is closed.'] : (check.value?.errors ?? [])
  })
  watch(
    () => problems.value.join('\n'),
    (text) => visible && (text ? $flash.error(problems.value) : $flash()),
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
  listen('event:updateRoster', () => goOn())

  // ------------------------------------------------------------- places and golfers

  /** The place that was tapped last, until its screen stands. */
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
    void router.push(page)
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

  /** The server wants to be paid for a first lineup, too. */
  let costsAnyway = false

  async function choosePayment(): Promise<void> {
    if (!check.value?.isValid || !count.value) return
    const isFirst = !costsAnyway && isFirstLineup(lineup.value!.roster)
    const savesHere = isReviewing.value || tradesFree(team.value) || isFirst
    if (savesHere && !settings.online) return $flash.error('Not connected.')
    const means =
      game.isFreeTrading() || tradesFree(team.value)
        ? 'free'
        : (isFirst || (member.value?.trades ?? 0) >= count.value) && 'prepaid'
    if (!savesHere || !means) return void router.push(`${tradesAddress}/payment`)
    isSaving.value = true
    const saved = await saveTrades({ means }, undefined, () => (costsAnyway = isFirst)).finally(
      () => (isSaving.value = false),
    )
    if (saved) void router.replace(saved)
  }

  onScreen({
    entering: () => (activated.value = undefined),
    shown: () => trackTrades(),
    left: () => (activated.value = undefined),
  })

  return {
    team,
    lineup,
    lineupAddress,
    /** "Week 13", "Round 2" */
    period: computed(() => {
      const round = game.isPlayoffs()
      if (!config.isTrading) return undefined
      if (round) return `Round ${round}`
      return typeof config.isTrading === 'number' ? `Week ${config.isTrading}` : undefined
    }),
    status,
    rows,
    canTrade,
    open,
    cancelTrade,
    cancelAllTrades,
    total: computed(() => salary(totalOf(lineup.value?.roster ?? []))),
    canGoOn: computed(() => canTrade.value && count.value > 0 && !!check.value?.isValid),
    isReviewing,
    choosePayment,
    articles,
    newsStatus,
    async doRefresh() {
      await Promise.all([load(true), loadNews(true)])
      trackTrades()
    },
  }
}
