import { expect, it, vi } from 'vitest'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { useTradeService } from './TradeService'
import { useTradeChoice } from './useTradeChoice'

/** Opens the list of golfers for a place of Rowan's lineup. */
async function openList(rosterId: string, scene = 'trading') {
  const game = await playAs('rowan', '1501', scene)
  const address = `/member/team/1501/roster/players/${rosterId}`
  const { screen } = await openScreen(address, useTradeChoice, { teamId: '1501', rosterId })
  await vi.waitUntil(() => useTradeService().team.id)
  return { game, choice: screen }
}

const golfer = (more = {}) => ({ id: 7, name: 'Marsh, Alden', salary: 10, ...more })

it('says how much the next golfer may cost: the money left and the salary of the golfer who goes', async () => {
  const { choice } = await openList('B3')
  const trades = useTradeService()
  trades.team.roster.forEach((slot, index) => (slot.player = golfer({ id: index, salary: 10 + index })))
  expect(choice.title).toBe('Available: $37.0')
  trades.trade('B1', golfer({ salary: 20 }))
  expect(choice.title).toBe('Available: $27.0')
})

it('offers no golfer who has started to play, and none for a place whose golfer has', async () => {
  const { choice } = await openList('B3')
  expect([choice.canPick(golfer()), choice.canPick(golfer({ locked: true }))]).toEqual([true, false])
  useTradeService().team.roster.find(({ id }) => id === 'B3')!.locked = true
  expect(choice.canPick(golfer())).toBe(false)
})

it('offers nobody while trading is closed', async () => {
  expect((await openList('B3', 'live')).choice.canPick(golfer())).toBe(false)
})
