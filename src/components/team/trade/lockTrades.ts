import { lockGolfers } from '@/components/player/pages/lockGolfers'
import { isPending, type TradeSlot } from './tradeRoster'

/**
 * Marks places and picked golfers as locked if their golfers have started to play. This matters if trading is allowed
 * while golf is played.
 */
export const lockTrades = (roster: TradeSlot[], force = false): Promise<void> =>
  lockGolfers([...roster, ...roster.filter(isPending).map(({ player }) => player!)], force)
