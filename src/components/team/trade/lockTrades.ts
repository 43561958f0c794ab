import type { Renewal } from '@/app/request'
import { lockGolfers } from '@/components/player/pages/lockGolfers'
import { isPending, type TradeSlot } from './tradeRoster'

/** During flex trading, locks places and picked golfers if the golfer has already started to play. */
export const lockTrades = (roster: TradeSlot[], force: Renewal = false): Promise<void> =>
  lockGolfers([...roster, ...roster.filter(isPending).map(({ player }) => player!)], force)
