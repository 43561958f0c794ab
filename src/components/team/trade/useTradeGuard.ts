import { onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { onScreen } from '@/app/screen'
import { ask } from '@/components/layout/popup'
import { counted } from '@/components/settings/calendar'
import { useTradeService } from './TradeService'
import { trackTrades } from './trackTrades'

/** Pending trades, golfers for a place of the lineup, payment. */
const isTrade = (path: string) => /^\/member\/(trades|team\/[^/]+\/roster\/players)\//.test(path)

/** Trades that aren't saved don't survive the way out, so it asks. The trade screens lead to each other freely. */
export function useTradeGuard(loss: 'cancel' | 'lose' = 'cancel'): void {
  const router = useRouter()
  const trades = useTradeService()
  let visible = false
  onScreen({ entering: () => (visible = true), leaving: () => (visible = false) })

  onScopeDispose(
    router.beforeEach(async ({ path }) => {
      const count = visible && !isTrade(path) ? trades.countTrades() : 0
      if (!count) return true
      const answer = await ask<'cancel' | 'ok'>({
        title: 'Cancel Trades',
        text: `Are you sure you want to leave and ${loss} your ${counted(count, 'pending trade')}?`,
        choices: { cancel: 'Cancel', ok: 'OK' },
        destructive: 'ok',
      })
      if (answer !== 'ok') return false
      trades.reset()
      trackTrades('cancel')
      return true
    }),
  )
}
