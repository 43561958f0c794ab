import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { counted } from '@/app/clock/calendar'
import { useInView } from '@/app/screen'
import { usePlace } from '@/app/usePlace'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { trackTrades } from './trackTrades'
import { useTradeService } from './TradeService'

/** Asks the member before they leave the trade screens of a team, because pending trades would be lost. */
export function useTradeGuard(loss: 'cancel' | 'lose' = 'cancel'): void {
  const { teamId = '' } = usePlace().params
  const trades = useTradeService()
  const isInView = useInView()

  const team = encodeURIComponent(teamId)
  const tradeScreens = [`/member/trades/${team}/`, `/member/team/${team}/roster/players/`]
  const isTradeScreen = (path: string) => tradeScreens.some((start) => `${path}/`.startsWith(start))

  onScopeDispose(
    useRouter().beforeEach(({ path }) => {
      if (!isInView() || !trades.countTrades()) return true
      // The team was given away, and its trades with it.
      if (!useLoginService().getTeam(teamId)) return true
      // The trades are being saved and can't be canceled any more, so stay on this screen. A loading window is about
      // to cover it.
      if (useLoaderService().loading) return false
      return isTradeScreen(path) || askToCancel(loss)
    }),
  )
}

let asking: Promise<boolean> | undefined

/**
 * Asks whether to cancel the pending trades. Resolves with true if the member agrees; the trades are then canceled. A
 * second tap on Back doesn't open a second question.
 */
const askToCancel = (loss: string) => (asking ??= cancelTrades(loss).finally(() => (asking = undefined)))

async function cancelTrades(loss: string): Promise<boolean> {
  const trades = useTradeService()
  const answer = await ask<'cancel' | 'ok'>({
    title: 'Cancel Trades',
    text: `Are you sure you want to leave and ${loss} your ${counted(trades.countTrades(), 'pending trade')}?`,
    choices: { cancel: 'Cancel', ok: 'OK' },
    destructive: 'ok',
  })
  if (answer !== 'ok') return false
  trades.reset()
  trackTrades('cancel')
  return true
}
