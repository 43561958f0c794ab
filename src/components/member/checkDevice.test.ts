import { beforeEach, expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { StorageFault, useCacheService } from '@/app/stores/CacheService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { installPhone, type Phone } from '../../../local/phone'
import { checkDevice } from './checkDevice'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

let phone: Phone
const notices: string[] = []
/** The notices on the screen. */
let shown: unknown[]

beforeEach(async () => {
  vi.mocked(ask).mockReset()
  notices.length = 0
  listen('flash:message', (messages) => {
    shown = messages
    notices.push(...messages.map((message) => String((message as { text: string }).text)))
  })
  phone = installPhone('amazon')
  const settings = useSettingsService()
  await vi.waitFor(() => expect(settings.started).toBe(true))
})

/**
 * Runs the check. Each argument answers one question; its function runs while the question is open. `asked` has the
 * questions' titles.
 */
async function check(...answers: [answer: string, meanwhile?: () => void][]) {
  for (const [answer, meanwhile] of answers) {
    vi.mocked(ask).mockImplementationOnce(async () => {
      meanwhile?.()
      return answer
    })
  }
  const ready = await checkDevice()
  return { ready, asked: vi.mocked(ask).mock.calls.map(([{ title }]) => title) }
}

const storage = (...states: (true | 'storage' | 'access')[]) => {
  const supported = vi.spyOn(useCacheService(), 'supported')
  for (const state of states) {
    if (state === true) supported.mockResolvedValueOnce(true)
    else supported.mockRejectedValueOnce(new StorageFault(state, 'No.'))
  }
}

it('asks no question when the connection and the storage work', async () => {
  expect(await check()).toEqual({ ready: true, asked: [] })
})

it('asks until there is a connection, or shows cached data', async () => {
  phone.online(false)
  const back = () => phone.online(true)
  expect(await check(['retry'], ['retry', back])).toEqual({
    ready: true,
    asked: ['Network Error', 'Network Error'],
  })
  expect(notices).toEqual([])
  phone.online(false)
  expect((await check(['cancel'])).ready).toBe(true)
  expect(notices).toEqual(['Network error. Check internet connection.'])
  phone.online(true)
  expect(shown).toEqual([])
})

it('empties a full storage, but keeps the sign-in', async () => {
  const login = useLoginService()
  login.updateMember({ id: 5001, token: 'tk5001' }, true)
  storage('storage', true)
  expect(await check(['delete'])).toEqual({ ready: true, asked: ['Insufficient Storage'] })
  const kept = Object.keys(localStorage).join()
  for (const record of ['config', '/game/40', 'auth']) expect(kept).toContain(record)
})

it('opens the sign-in for a visitor after emptying the storage', async () => {
  storage('storage')
  expect((await check(['delete'])).ready).toBe(false)
})

it('tells the member where to turn on the storage', async () => {
  storage('access', 'access')
  expect(await check(['again'], ['ignore'])).toEqual({
    ready: true,
    asked: ['Storage Error', 'Storage Error'],
  })
  expect(vi.mocked(ask).mock.calls[0]![0].text).toContain('2. Find QOR Golf')
})
