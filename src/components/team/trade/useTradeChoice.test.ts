/*
 * Checks what useTradeChoice tells a list of golfers: the title with the money left, who can be
 * picked, and where a pick or a news page leads. The tests open the list for one place of a
 * lineup, then change the roster through TradeService, the shared state that the list reads too.
 * So a trade made directly in the service must show up in the list's answers.
 */
import { expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { useTradeService } from './TradeService'
import { useTradeChoice } from './useTradeChoice'

/** Opens the list of golfers for a place of a lineup, Rowan's by default. */
async function openList(
  rosterId: string,
  scene = 'trading',
  user = 'rowan',
  teamId = '1501',
  isTrade = false,
) {
  const game = await playAs(user, teamId, scene)
  const address = `${isTrade ? `/member/trades/${teamId}` : `/member/team/${teamId}/roster`}/players/${rosterId}`
  const { screen } = await openScreen(address, useTradeChoice, { teamId, rosterId })
  // The lineup loads asynchronously. Before it arrives, no place is found and canPick refuses
  // everyone, so a test that went on at once would see the wrong reason.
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
  // The golfer of 20 in B1 costs 10 more than the one he replaces, which leaves 10 less for B3:
  // 37.0 becomes 27.0.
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

it('counts a higher cap that the team has won for the playoffs, even if they begin while the list is open', async () => {
  const { choice } = await openList('B3', 'playoff-trading', 'three', '1509')
  const { team } = useTradeService()
  team.roster.forEach((slot, index) => (slot.player = golfer({ id: index, salary: 10 })))
  expect(choice.title).toBe('Available: $55.0')
  team.razevivez = '100.0'
  // The event makes a list in view load the roster again. That takes a request, so the title is
  // awaited, not read at once.
  broadcast('event:game')
  await vi.waitFor(() => expect(choice.title).toBe('Available: $55.0'))
})

it('offers nobody to a team whose access is restricted', async () => {
  expect((await openList('B3', 'trading', 'basic', '1571')).choice.canPick(golfer())).toBe(false)
})

it('leads to the pending trades after a pick, and to the lineup after the former golfer is back', async () => {
  const { choice } = await openList('B3')
  const former = useTradeService().getPlayer('B3')!
  expect(choice.selected).toBe(former.id)
  expect(choice.pick(golfer())).toBe('/member/trades/1501')
  // The array is evaluated from left to right: `selected` is read as 7 before the second pick puts
  // the former golfer back. No trade is pending then, so the lineup's address is returned.
  expect([choice.selected, choice.pick(former)]).toEqual([7, '/member/team/1501/roster'])
})

it.each([
  [false, '/member/team/1501/roster'],
  [true, '/member/trades/1501'],
])(
  'stays among the screens from which the list was opened, with pending trades: %s',
  async (isTrade, base) => {
    const { choice } = await openList('B3', 'trading', 'rowan', '1501', isTrade)
    expect([choice.back, choice.list]).toEqual([base, `${base}/players/B3`])
    expect(choice.pageOf(golfer(), false)).toBe(`${base}/players/B3/7/news`)
    // A pending trade in another place is enough: with `isFound` true, the news page moves to the
    // trades address even if the list was opened from the lineup.
    useTradeService().trade('B1', golfer())
    expect(choice.pageOf(golfer(), true)).toBe('/member/trades/1501/players/B3/7/news')
  },
)

it('picks a golfer for the team in the address, even if another team was selected before', async () => {
  await playAs('three', '1509', 'trading')
  const address = '/member/team/1540/roster/players/B3'
  const { screen } = await openScreen(address, useTradeChoice, { teamId: '1540', rosterId: 'B3' })
  const trades = useTradeService()
  // `pick` throws while the service holds another team's lineup, so wait for the roster first.
  await vi.waitUntil(() => trades.team.id)
  screen.pick(golfer())
  expect([trades.team.name, trades.getPlayer('B3')!.id]).toEqual(['Plugged Lies', 7])
})
