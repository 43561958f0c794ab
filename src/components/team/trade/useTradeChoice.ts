/*
 * Connects a list of golfers with one place of a team's lineup. The place and team come from the
 * address, and the lineup is loaded whenever the screen is entered, the app comes online or the
 * game changes. The title, the selected golfer and `canPick` are computed from the current lineup
 * at each call, so they follow pending trades. A pick goes to TradeService, whose count of pending
 * trades then decides which screen comes next.
 */
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { amount, sameId } from '@/app/readers'
import { Outdated } from '@/app/request'
import { onScreen, useInView } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import { checkCalendar } from '@/components/game/checkCalendar'
import { isActive } from '@/components/login/access'
import { useMember } from '@/components/member/useMember'
import { salary } from '@/components/player/golferTexts'
import type { GolferChoice } from '@/components/player/pages/golferChoice'
import { CAP, salaryLeftFor, totalOf } from '@/components/player/salaryCap'
import { useTradeService } from './TradeService'
import { useTradeTeam } from './useTradeTeam'

const log = logger('TradeChoice')

/** Tells the list of golfers how to pick a golfer for a place in the lineup. */
export function useTradeChoice(): GolferChoice {
  const { address, params } = usePlace()
  const { rosterId: slot = '' } = params
  const { config } = useMember()
  const trades = useTradeService()
  const { teamId, team, lineup, lineupAddress, tradesAddress } = useTradeTeam()

  const isInView = useInView()
  // If the member has opened this address directly, there is no lineup yet.
  onScreen({
    entering() {
      void load()
      void checkCalendar(isInView)
    },
    // A retry that is still waiting would otherwise load the lineup for a screen that the member
    // has left.
    leaving: () => clearTimeout(timer),
  })
  listen('app:online', () => isInView() && load())
  // The playoffs may have a higher salary cap.
  listen('event:game', () => isInView() && load())

  let timer: ReturnType<typeof setTimeout> | undefined

  /** Without the lineup no golfer can be picked. So the member learns why, and the app tries again by itself. */
  async function load(force = false): Promise<void> {
    // This load takes the place of a waiting retry, for example when the app comes online within
    // the ten seconds.
    clearTimeout(timer)
    try {
      await trades.getRoster(force)
    } catch (reason) {
      // A request may fail after the member has left. Then there is neither a message nor another
      // retry.
      if (reason instanceof Outdated || !isInView()) return
      log.warn('No lineup:', reason)
      $flash.untilOnline('Lineup retrieval failed.')
      timer = setTimeout(load, 10_000)
    }
  }

  const roster = () => lineup.value?.roster ?? []
  const place = () => roster().find(({ id }) => sameId(id, slot))
  // The slash at the end keeps a team whose id merely begins alike from matching:
  // `/member/trades/15010/` doesn't start with `/member/trades/1501/`.
  const isTrade = address.startsWith(`${tradesAddress}/`)
  const listIn = (base: string) => `${base}/players/${encodeURIComponent(slot)}`
  const list = listIn(isTrade ? tradesAddress : lineupAddress)

  return {
    slot,
    get title() {
      // A total of zero means that no salaries are known, as before the lineup has loaded, so no
      // amount is shown.
      if (!totalOf(roster())) return 'Golfers'
      const cap = amount(lineup.value?.razevivez) || CAP
      return `Available: ${salary(salaryLeftFor(place(), roster(), cap))}`
    },
    get selected() {
      return place()?.player?.id
    },
    canPick({ locked }) {
      const isOpen = !!config.isTrading && !!team.value?.code && isActive(team.value)
      const held = place()
      return isOpen && !locked && !!held && !held.locked
    },
    pick(golfer) {
      // The service may already hold another team's lineup while this screen is closing. The id is
      // compared first, so that the golfer can't land there.
      if (!sameId(trades.team.id, teamId) || !trades.trade(slot, golfer)) throw new Error('No such place.')
      // Count after the trade: picking the server's golfer again can bring the number back to
      // zero, which leads to the lineup.
      return trades.countTrades() ? tradesAddress : lineupAddress
    },
    refresh: () => load(true),
    list,
    pageOf({ id }, isFound) {
      const base = isFound && trades.countTrades() ? listIn(tradesAddress) : list
      return `${base}/${encodeURIComponent(id)}/news`
    },
    back: isTrade ? tradesAddress : lineupAddress,
    trackPath: `/team/${teamId}/trades/player/`,
  }
}
