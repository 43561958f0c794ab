import { lockGolfers } from '@/components/player/pages/lockGolfers'
import { isPending, type TradeSlot } from './tradeRoster'

/** Where trades are allowed during play: locks the places and the picked golfers that have begun to play. */
export const lockTrades = (roster: TradeSlot[], force = false): Promise<void> =>
  lockGolfers([...roster, ...roster.filter(isPending).map(({ player }) => player!)], force)
