import { beforeEach, expect, it, vi } from 'vitest'
import { createApp, h, withDirectives } from 'vue'
import { vAutoFocus } from './vAutoFocus'

const tell = (event: string) =>
  document.querySelector('section')!.dispatchEvent(new Event(event, { bubbles: true }))
const focused = () => document.activeElement?.id

function openWindow(wait?: number) {
  const frame = document.createElement('section')
  document.body.replaceChildren(frame)
  const field = () => withDirectives(h('input', { id: 'field' }), [[vAutoFocus, wait]])
  createApp({ render: () => [field(), h('button', { id: 'other' })] }).mount(frame)
  tell('ionModalDidPresent')
}
const press = () => document.querySelector<HTMLElement>('#other')!.focus()

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

it('the field gets the focus after the window has opened, and loses it when the window closes', () => {
  openWindow()
  vi.advanceTimersByTime(349)
  expect(focused()).not.toBe('field')
  vi.advanceTimersByTime(1)
  press()
  vi.advanceTimersByTime(100)
  expect(focused()).toBe('field')
  vi.advanceTimersByTime(100)
  press()
  vi.advanceTimersByTime(1000)
  expect(focused()).toBe('other')
  document.querySelector<HTMLElement>('#field')!.focus()
  tell('ionModalWillDismiss')
  expect(focused()).not.toBe('field')
})

it('the field gets no focus if the window closes at once or the delay is 0', () => {
  openWindow()
  tell('ionModalWillDismiss')
  vi.advanceTimersByTime(1000)
  expect(focused()).not.toBe('field')
  openWindow(0)
  vi.advanceTimersByTime(1000)
  expect(focused()).not.toBe('field')
})

it('a member who quickly goes on to the next field can type there', () => {
  const frame = document.createElement('section')
  document.body.replaceChildren(frame)
  const fields = [h('input', { id: 'field' }), h('input', { id: 'other' })]
  const form = () => withDirectives(h('form', fields), [[vAutoFocus, 50]])
  createApp({ render: form }).mount(frame)
  tell('ionModalDidPresent')
  vi.advanceTimersByTime(50)
  expect(focused()).toBe('field')
  press()
  vi.advanceTimersByTime(1000)
  expect(focused()).toBe('other')
})
