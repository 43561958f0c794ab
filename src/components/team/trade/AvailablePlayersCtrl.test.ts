/*
 * Runs the search list and the golfer's page with the choice that `AvailablePlayersCtrl` provides,
 * and follows a pick up to the trade service and the router. Each test goes through `open`, which
 * signs in, loads the roster and then opens the screen for place B2. The game object that it
 * returns records the requests that were sent.
 */
import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { listen } from '@/app/events'
import { PlayerSearchCtrl } from '@/components/player/pages/PlayerSearchCtrl'
import { useGolferPage } from '@/components/player/pages/useGolferPage'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { AvailablePlayersCtrl } from './AvailablePlayersCtrl'
import { useTradeService } from './TradeService'

vi.mock('@/components/layout/popup')

const LIST = '/member/team/1501/roster/players/B2'
const [HELD, OTHER] = ['33017', '33057']

/** Opens a screen on which Rowan can replace the golfer in the place B2. */
async function open<Screen>(
  setup: (choice: ReturnType<typeof AvailablePlayersCtrl>['choice']) => Screen,
  { playerId = '', scene = 'trading' } = {},
) {
  const game = await playAs('rowan', '1501', scene)
  await useTradeService().getRoster()
  // An empty `playerId` is that of the list; the tests of the golfer's page pass an id.
  const params = { teamId: '1501', rosterId: 'B2', playerId }
  const { screen, router } = await openScreen(LIST, () => setup(AvailablePlayersCtrl().choice), params)
  return { game, screen, path: () => router.currentRoute.value.path }
}

it('finds a golfer with one request after the member has stopped typing, and picks them', async () => {
  const isOpen = ref<boolean | undefined>(true)
  const { game, screen, path } = await open((choice) => PlayerSearchCtrl(isOpen, choice))
  const { golfers } = screen.pages
  // Forgets the requests made while opening, so that the checks below see just those of the
  // search.
  game.sent.length = 0
  // Replaces just the two functions that the typing delay needs; other clocks run on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  for (const text of ['p', 'pad', 'padgrove ']) {
    screen.playerSearch(text)
    // Stops 1 ms short of the delay of 300 ms. Each new text has to restart the delay, or a
    // request would go out during the second pause.
    vi.advanceTimersByTime(299)
  }
  expect([screen.isSearching.value, screen.hasNone.value, game.sent]).toEqual([true, false, []])
  // Completes the 300 ms after the last text.
  vi.advanceTimersByTime(1)
  vi.useRealTimers()
  await vi.waitUntil(() => !screen.isSearching.value)
  expect(golfers.value.map(({ name }) => name)).toEqual(['Padgrove, Enzo'])
  // One entry proves that "p" and "pad" were never sent. The space after "padgrove" is gone, too.
  expect(game.sent.flatMap(({ fields }) => fields.search ?? [])).toEqual(['padgrove'])

  const [found] = golfers.value
  // The first call empties the search and returns true. The second finds nothing to empty, so it
  // returns false and closes the search.
  expect([screen.doClear(), screen.keyword.value, golfers.value]).toEqual([true, '', []])
  expect([screen.doClear(), isOpen.value]).toEqual([false, false])
  await screen.pick(found!)
  expect([path(), useTradeService().getPlayer('B2')!.name]).toEqual(['/member/trades/1501', 'Padgrove, Enzo'])
  await screen.viewPlayer(found!)
  expect(path()).toBe('/member/trades/1501/players/B2/33057/news')
})

// The last column is the button expected; `undefined` means that neither is offered.
it.each([
  ['a golfer who is free', OTHER, 'trading', 'pick'],
  ['the golfer who has this place', HELD, 'trading', 'replace'],
  ['a golfer who has started to play', OTHER, 'flex', undefined],
  ['a golfer after trading has closed', OTHER, 'live', undefined],
])('offers the right button on the page of %s', async (_, playerId, scene, expected) => {
  const { screen } = await open(useGolferPage, { playerId, scene })
  await vi.waitUntil(() => screen.status.value === 'ready')
  const { canPick, canReplace } = screen
  await vi.waitFor(() =>
    expect(canPick.value ? 'pick' : canReplace.value ? 'replace' : undefined).toBe(expected),
  )
})

it('tells the member if a golfer can’t be picked, and doesn’t offer them again', async () => {
  const notices = vi.fn()
  listen('flash:message', notices)
  const { screen, path } = await open(useGolferPage, { playerId: OTHER })
  await vi.waitUntil(() => screen.canPick.value)
  // Makes the service refuse the trade, which it reports by returning false.
  vi.spyOn(useTradeService(), 'trade').mockReturnValue(false)
  await screen.pick()
  expect(notices.mock.lastCall![0]).toMatchObject([{ text: 'Cannot trade for Enzo Padgrove' }])
  // After the refusal the button is gone and the member stays where they were, instead of being
  // led to the trades.
  expect([screen.canPick.value, screen.activated.value, path()]).toEqual([false, undefined, LIST])
})
