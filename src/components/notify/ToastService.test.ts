/*
 * Checks when toasts appear and which of them wins, under fake time that each test moves by hand.
 * Toasts go to the phone or, if it has none, into the page, so `shown` and `inPage` read the two
 * places.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { useSettingsService } from '@/app/settings/SettingsService'
import { type Phone, installPhone } from '../../../local/phone'
import { useToastService } from './ToastService'

let phone: Phone
const shown = () => phone.shown.toasts.map(({ text }) => text)
/**
 * A toast that has ended keeps its element and text, so only the class tells whether it shows.
 */
const inPage = () => {
  const toast = document.getElementById('toast')
  return toast?.classList.contains('toast-show') ? toast.textContent : undefined
}

beforeEach(async () => {
  vi.useFakeTimers()
  // An element left by a former test would be found by its id.
  document.body.replaceChildren()
  phone = installPhone('google')
  useSettingsService()
  // The phone's own toasts are used only once the settings have started, so time has to pass
  // first.
  await vi.advanceTimersByTimeAsync(100)
})

it('shows only the last of two messages, half a second later', async () => {
  const toast = useToastService()
  toast.notify('Message sent')
  await vi.advanceTimersByTimeAsync(400)
  toast.notify('Message deleted ')
  await vi.advanceTimersByTimeAsync(499)
  expect(shown()).toEqual([])
  await vi.advanceTimersByTimeAsync(1)
  expect(shown()).toEqual(['Message deleted'])
  expect(toast.notify(' ')).toBe(false)
})

it('shows the toast in the page for two seconds if the phone has none', async () => {
  phone.bridge.toast = undefined
  const toast = useToastService()
  toast.notify('Message sent')
  await vi.advanceTimersByTimeAsync(500)
  expect(inPage()).toBe('Message sent')
  toast.notify('Message deleted')
  await vi.advanceTimersByTimeAsync(1999)
  // The end of the first toast must not remove the second.
  expect(inPage()).toBe('Message deleted')
  // The second toast appeared at 1000 ms and lasts 2000, so it ends now, at 500 + 1999 + 501 =
  // 3000.
  await vi.advanceTimersByTimeAsync(501)
  expect([inPage(), toast.isShowing()]).toEqual([undefined, false])
  expect(document.querySelectorAll('#toast')).toHaveLength(1)
})

it.each([
  ['iphone', 'Message sent'],
  ['google', ''],
] as const)('has a screen reader say the toast if the phone does not: %s', async (kind, spoken) => {
  phone = installPhone(kind)
  useToastService().notify('Message sent')
  await vi.advanceTimersByTimeAsync(700)
  expect(shown()).toEqual(['Message sent'])
  // Without a status element nothing was spoken, which counts as an empty text.
  expect(document.querySelector('[role=status]')?.textContent ?? '').toBe(spoken)
})

it('tells that the connection is lost, unless another toast is showing', async () => {
  const toast = useToastService()
  toast.notify('Message sent')
  // The first toast still waits, which counts as showing, so the lost connection isn't announced.
  broadcast('app:offline')
  await vi.advanceTimersByTimeAsync(500)
  expect(shown()).toEqual(['Message sent'])
  // Drops any current toast, so the next loss of the connection is announced.
  broadcast('app:online')
  broadcast('app:offline')
  await vi.advanceTimersByTimeAsync(500)
  expect(shown()).toEqual(['Message sent', 'No internet connection'])
})
