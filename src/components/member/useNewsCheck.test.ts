/*
 * Mounts a bare app around useNewsCheck and watches what its first check does with a lost sign-in
 * and with unread news. A simulated phone and game server stand behind the services, while
 * checkTeams, leave and the popup are mocks whose calls are counted. A test sets up its state
 * first and then calls enter(), because the check starts with the mount. Results arrive
 * asynchronously, so they are polled or awaited.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { useGameNewsService } from '@/components/news/GameNewsService'
import { usePlayerNewsService } from '@/components/news/PlayerNewsService'
import { installPhone, type Phone } from '../../../local/phone'
import { startGameServer } from '../../../tests/gameServer'
import type { PageKey } from './pageKey'
import { useNewsCheck } from './useNewsCheck'

let phone: Phone
let server: ReturnType<typeof startGameServer>
const location = ref<PageKey>('')
vi.mock('@/components/layout/popup')
const [checkTeams, leave, alert] = [vi.fn(), vi.fn(), vi.mocked(ask)]

beforeEach(async () => {
  // The three mocks and location outlive a single test. Without this reset, calls from an earlier
  // test would break the sum of 1 and the checks for no calls.
  vi.clearAllMocks()
  location.value = ''
  phone = installPhone('google')
  server = startGameServer()
  const settings = useSettingsService()
  await vi.waitFor(() => expect(settings.started).toBe(true))
  await useGameService().load()
  await useLoginService().login({ email: 'rowan@example.com', password: 'birdie18' })
})

/** Opens the app as a signed-in member, which starts the check for unread news. */
function enter() {
  let check!: ReturnType<typeof useNewsCheck>
  const app = createApp({
    setup() {
      // setup() runs synchronously within mount(), so check is assigned before enter() returns it.
      check = useNewsCheck({ location, checkTeams, leave })
      return () => null
    },
  })
  app.mount(document.createElement('div'))
  onTestFinished(() => app.unmount())
  return check
}

it.each<[string, () => void, () => void]>([
  ['expired', () => useLoginService().clearCache(), () => expect(checkTeams).toHaveBeenCalled()],
  [
    'ended by the server',
    () => {
      useLoginService().clearCache()
      server.replies['authenticate.cgi'] = { error: 'Sorry, login failure.' }
    },
    () => expect([alert.mock.calls.length, useLoginService().isLoggedIn()]).toEqual([1, false]),
  ],
  [
    'gone, without a connection',
    () => {
      // An authid alone isn't enough: with no member held, refreshMember tries to restore the
      // sign-in only while online, and otherwise calls leave() at once.
      useLoginService().logout()
      useSettingsService().set('authid', 'tk')
      phone.online(false)
    },
    () => expect(leave).toHaveBeenCalled(),
  ],
])('notices a sign-in that is %s', async (_, happens, expected) => {
  happens()
  enter()
  await vi.waitFor(expected)
  // The sum also proves that the other two reactions stayed away, for example that a refused
  // renewal doesn't call leave() on top of the popup.
  expect(checkTeams.mock.calls.length + alert.mock.calls.length + leave.mock.calls.length).toBe(1)
})

it('leaves the member on their screen if an expired sign-in can’t be renewed on a weak network', async () => {
  const login = useLoginService()
  login.clearCache()
  server.trouble.with = (path) => (path.endsWith('authenticate.cgi') ? 'dropped' : undefined)
  enter()
  await vi.waitFor(() => expect(server.sent.some(({ path }) => path.endsWith('authenticate.cgi'))).toBe(true))
  // The request is recorded before its failure has been handled. Checking at once would pass too
  // early, since nothing could have called leave or alert yet.
  await new Promise((done) => setTimeout(done, 20))
  expect([login.isLoggedIn(), leave.mock.calls, alert.mock.calls]).toEqual([true, [], []])
})

it('reports no expired sign-in to a member who has signed out meanwhile', async () => {
  useLoginService().clearCache()
  // Holds the reply back, so that the sign-out falls between the request and its answer.
  const answer = server.holdReplies('authenticate.cgi')
  enter()
  useLoginService().logout()
  answer()
  await new Promise((done) => setTimeout(done, 20))
  expect(alert).not.toHaveBeenCalled()
})

it('counts unread news, but leaves that to the news list while it is open', async () => {
  const articles = vi.spyOn(usePlayerNewsService(), 'getArticles').mockResolvedValue([{ id: 2 }, { id: 1 }])
  const told = vi.fn()
  listen('news:player', told)
  useSettingsService().set('player-news', 1)
  // The third article is marked as the last one read, which leaves the two before it unread. Among
  // the players' articles, id 2 lies above the mark of 1, giving one.
  useSettingsService().set('game-news', (await useGameNewsService().getArticles())[2]!.id)
  const { unread, startNewsCheck } = enter()
  await vi.waitFor(() => expect(unread).toEqual({ players: 1, game: 2 }))

  unread.players = 0
  location.value = 'player-news'
  articles.mockResolvedValue([{ id: 3 }, { id: 2 }, { id: 1 }])
  await startNewsCheck()
  // The list now holds two unread articles against a count of 0. With its page open, countNews
  // keeps the 0 but still broadcasts, hence the second call; the first came from the change from 0
  // to 1.
  await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(2))
  expect(unread.players).toBe(0)
})
