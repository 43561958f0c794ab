import { beforeEach, expect, it, vi } from 'vitest'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { openScreen } from '../../../../tests/openScreen'
import { playAs } from '../../../../tests/playAs'
import { useAccountForm } from './useAccountForm'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(), tell: vi.fn() }))

let server: Awaited<ReturnType<typeof playAs>>
const member = () => server.world.members.get(5001)!
const visit = new AbortController().signal

beforeEach(async () => {
  server = await playAs('rowan', '1501')
  vi.mocked(ask).mockReset().mockResolvedValue('confirm')
})

const open = () => openScreen('/member/account', useAccountForm)

it('deletes the account only with the right password and after the last question, and then signs out', async () => {
  const { screen, router } = await open()
  const tryWith = async (oldpass: string, answer: string) => {
    vi.mocked(ask).mockResolvedValue(answer)
    await screen.editAccount('delete')
    screen.form.oldpass = oldpass
    await screen.submit(visit)
    return [!!member().deleted, useLoginService().isLoggedIn()]
  }
  expect(await tryWith('bogey99', 'confirm')).toEqual([false, true])
  expect(await tryWith('birdie18', 'cancel')).toEqual([false, true])
  expect(await tryWith('birdie18', 'confirm')).toEqual([true, false])
  expect(router.currentRoute.value.path).toBe('/')
})

it('sends no change that the member has canceled, and never keeps a password in the form', async () => {
  const { screen } = await open()
  vi.useFakeTimers()
  await screen.editAccount('name')
  screen.form.fullname = 'Rowan Ash'
  await screen.submit(visit)
  // The member opens the form again before the change is sent, and closes it.
  await screen.editAccount('name')
  expect(screen.form.fullname).toBe('Rowan Ash')
  screen.close()

  await screen.editAccount('email')
  Object.assign(screen.form, { email: 'ash@example.com', oldpass: 'birdie18' })
  screen.close()
  expect(screen.form).toMatchObject({ email: '', oldpass: '' })
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  expect(member()).toMatchObject({ last: 'Pike', email: 'rowan@example.com' })
})

it('keeps the form open after a wrong password, and leads to the recovery after the fourth', async () => {
  const { screen, router } = await open()
  await screen.editAccount('email')
  const isOpen = []
  for (const oldpass of ['bogey1', 'bogey2', 'bogey3', 'bogey4']) {
    Object.assign(screen.form, { email: 'ash@example.com', oldpass })
    await screen.submit(visit)
    isOpen.push(screen.isOpen.value)
  }
  expect(isOpen).toEqual([true, true, true, false])
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/member/forgot'))
})
