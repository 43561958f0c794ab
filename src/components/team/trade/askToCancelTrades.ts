import { counted } from '@/app/clock/calendar'
import { ask } from '@/components/layout/popup'
import { trackTrades } from './trackTrades'
import { useTradeService } from './TradeService'

/** Asks before pending trades are dropped. True when there are none, or when the member agreed and they are gone. */
export async function askToCancelTrades(loss: 'cancel' | 'lose' = 'cancel'): Promise<boolean> {
  const trades = useTradeService()
  const count = trades.countTrades()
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
}
