/*
 * Checks the guard that holds a member on the trade screens while trades are pending. Before a
 * test, one trade is made in B1 and the mocked question is set to answer "cancel". A small app
 * with a real router in memory then mounts the guard, and the tests compare the route reached, the
 * questions asked and the trades left.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, provide } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { placeKey } from '@/app/usePlace'
import { useLoaderService } from '@/components/layout/LoaderService'
import { ask } from '@/components/layout/popup'
import { playAs } from '../../../../tests/playAs'
import { useTradeService } from './TradeService'
import { useTradeGuard } from './useTradeGuard'

vi.mock('@/components/layout/popup')

const PENDING = '/member/trades/1601'

beforeEach(async () => {
  await playAs('three', '1601', 'trading')
  const trades = useTradeService()
  await trades.getRoster()
  trades.trade('B1', { id: 1, name: 'Marsh, Alden' })
  vi.mocked(ask).mockReset().mockResolvedValue('cancel')
})

async function open() {
  const Screen = defineComponent({ setup: () => (useTradeGuard(), () => null) })
  const Frame = defineComponent({
    setup() {
      // The guard takes its team from this provided place, not from the router.
      provide(placeKey, { state: '', address: PENDING, template: '', params: { teamId: '1601' }, query: {} })
      return () => h(Screen)
    },
  })
  const routes = [{ path: '/:rest(.*)*', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  // The guard registers during mounting, so this first navigation passes without it.
  await router.push(PENDING)
  createApp(Frame).use(router).mount(document.createElement('div'))
  return router
}

// The last row has an id that only begins with 1601. It counts as another team, because the guard
// compares paths with a slash at the end.
it.each([
  [`${PENDING}/payment`, true],
  ['/member/team/1601/roster/players/B3', true],
  ['/member/team/1601/roster', false],
  ['/member/trades/1509', false],
  ['/member/team/1509/roster/players/B3', false],
  ['/member/trades/16010', false],
])('pending trades are kept on the way to %s: %s', async (path, isKept) => {
  const router = await open()
  await router.push(path)
  expect([router.currentRoute.value.path, vi.mocked(ask).mock.calls.length]).toEqual(
    isKept ? [path, 0] : [PENDING, 1],
  )
  // The trade survives both outcomes, since only the answer "ok" resets it.
  expect(useTradeService().countTrades()).toBe(1)
})

it('asks once if the member tries to leave twice', async () => {
  const router = await open()
  let answer!: (choice: 'ok') => void
  // The promise stays open, so the second navigation arrives while the first question is
  // unanswered and shares its answer.
  vi.mocked(ask).mockReturnValue(new Promise((done) => (answer = done)) as never)
  const ways = ['/member/team/1601/roster', '/member/teams'].map((path) => router.push(path))
  await vi.waitUntil(() => answer)
  answer('ok')
  await Promise.all(ways)
  expect(ask).toHaveBeenCalledOnce()
  expect([router.currentRoute.value.path, useTradeService().countTrades()]).toEqual(['/member/teams', 0])
})

it.each([`${PENDING}/payment`, '/member/teams'])(
  'nobody leaves to %s while trades are saved',
  async (path) => {
    const router = await open()
    // The guard checks for loading before it looks at the path, so even the payment screen is
    // refused, and without a question.
    useLoaderService().show('Saving…')
    await router.push(path)
    expect([router.currentRoute.value.path, vi.mocked(ask).mock.calls.length]).toEqual([PENDING, 0])
  },
)
