import { expect, it, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'
import { useLoginService } from '@/components/login/LoginService'
import { installPhone, type PhoneKind } from '../../../../local/phone'
import { startGameServer } from '../../../../tests/gameServer'
import { visitWebsite } from './visitWebsite'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

const path = '/golf/razevivez/register/'

async function start(kind: PhoneKind = 'google') {
  const phone = installPhone(kind)
  const server = startGameServer()
  const settings = useSettingsService()
  await vi.waitFor(() => expect(settings.started).toBe(true))
  await useGameService().load()
  await useLoginService().login({ email: 'noteam@example.com', password: 'birdie18' })
  const token = encodeURIComponent(useLoginService().getMember()!.token!)
  const visit = visitWebsite(path)
  const page = (index: number) =>
    vi.waitFor(() => {
      const found = phone.shown.windows[index]
      expect(found).toBeDefined()
      return found!
    })
  return {
    page,
    server,
    visit,
    address: `${location.origin}${path}?a=${token}`,
    windows: phone.shown.windows,
  }
}

it('signs the member in first, then shows the page, and reports when they are back', async () => {
  const { page, visit, address } = await start()
  const signIn = await page(0)
  expect(signIn).toMatchObject({
    visible: false,
    address: `${location.origin}/scripts/authenticate.cgi`,
    form: {
      email: 'noteam@example.com',
      password: 'birdie18',
      game: '40',
      redirect: 'no',
      l: 'popup',
      r: path,
    },
  })
  signIn.load()
  const shop = await page(1)
  expect(shop).toMatchObject({ address, visible: true })
  const back = vi.fn()
  void visit.then(back)
  await Promise.resolve()
  expect(back).not.toHaveBeenCalled()
  shop.close()
  await visit
})

it('opens no page if signing in has failed', async () => {
  const { page, visit, windows } = await start()
  ;(await page(0)).fail()
  await visit
  expect(windows).toHaveLength(1)
})
