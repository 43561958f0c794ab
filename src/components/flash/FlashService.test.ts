import { beforeEach, expect, it, vi } from 'vitest'
import { broadcast, listen } from '@/app/events'
import { $flash, own } from '@/components/flash'
import { useFlashService, type FlashMessage } from './FlashService'

let shown: FlashMessage[]

beforeEach(() => {
  vi.useFakeTimers()
  shown = []
  listen('flash:message', (messages, acknowledge) => {
    shown = messages as FlashMessage[]
    acknowledge()
  })
})

const lines = () => shown.map(({ level, text }) => `${level}: ${text}`)

it.each<[string, () => void, string[]]>([
  ['a text alone', () => $flash('Saved.'), ['success: Saved.']],
  ['two texts alone', () => $flash(['One', 'Two']), ['success: One', 'success: Two']],
  ['a list of errors', () => $flash('error', ['One', 'Two']), ['error: One', 'error: Two']],
  ['a record with content', () => $flash.error({ code: 7, content: 'Barred.' }), ['error: Barred.']],
  ['a record whose first field is empty', () => $flash.error({ a: '', message: 'No.' }), ['error: No.']],
  ['a failure', () => $flash.error(new Error('Not connected.')), ['error: Not connected.']],
  [
    'a fault of the app itself',
    () => $flash.error(new TypeError('x is undefined')),
    ['error: Unknown error.'],
  ],
  ['an error without a text', () => $flash('error', ''), ['error: Unknown error.']],
  ['an error with an empty record', () => $flash.error({}), ['error: Unknown error.']],
  ['a notice without a text', () => $flash.info(''), []],
])('shows %s', (_, call, expected) => {
  call()
  expect(lines()).toEqual(expected)
})

it('shows only recent messages again on the next screen', async () => {
  const { carryOver } = useFlashService()
  $flash('Saved.')
  vi.advanceTimersByTime(700)
  await carryOver()
  expect(lines()).toEqual(['success: Saved.'])
  vi.advanceTimersByTime(800)
  await carryOver()
  expect(lines()).toEqual([])
})

it('doesn’t show messages about one screen on the next', async () => {
  const { carryOver, showOnlyHere } = useFlashService()
  $flash('Over the cap.')
  showOnlyHere()
  await carryOver()
  expect(lines()).toEqual(['success: Over the cap.'])
  window.location.hash = '/member/teams'
  await carryOver()
  expect(lines()).toEqual([])
})

it('a call without arguments clears old messages, but not a recent one', () => {
  $flash('Saved.')
  vi.advanceTimersByTime(200)
  $flash()
  vi.advanceTimersByTime(700)
  $flash()
  expect(shown).toHaveLength(1)
  vi.advanceTimersByTime(800)
  $flash()
  expect(shown).toHaveLength(0)
})

it('clears even a recent message that is no longer true', async () => {
  $flash.error('Login failed.')
  $flash.clear()
  await useFlashService().carryOver()
  expect(shown).toHaveLength(0)
})

it('keeps news beside later notices, until the member opens another screen', async () => {
  const { carryOver } = useFlashService()
  $flash.keep('info', 'Your last order was accepted.')
  vi.advanceTimersByTime(800)
  $flash.error('Over the cap.')
  $flash.keep('success', 'Saved.')
  expect(lines()).toEqual(['info: Your last order was accepted.', 'success: Saved.'])
  $flash.keep('success', 'Saved.')
  $flash.clear()
  expect(lines()).toEqual(['info: Your last order was accepted.', 'success: Saved.'])
  vi.advanceTimersByTime(800)
  await carryOver()
  expect(lines()).toEqual([])
})

it('removes only notices about a missing connection once it is back, or a later request is answered', () => {
  $flash.keep('error', 'Your card was declined.')
  $flash.untilOnline(['Not connected.', 'Showing cached data.'])
  broadcast('app:online')
  expect(lines()).toEqual(['error: Your card was declined.'])

  const sentBefore = Date.now()
  vi.advanceTimersByTime(100)
  $flash.untilOnline('Update failed.')
  broadcast('request:answered', sentBefore)
  expect(lines()).toHaveLength(2)
  broadcast('request:answered', Date.now() + 1)
  expect(lines()).toEqual(['error: Your card was declined.'])
})

it('removes one message from every list that shows it, and reports which', () => {
  const removed: unknown[] = []
  listen('flash:cleanup', (message) => removed.push(message))
  $flash(['One', 'Two'])
  const { dismiss } = useFlashService()
  dismiss(shown, 5)
  dismiss(shown, -1)
  dismiss(shown, 0)
  expect(removed).toEqual([false, expect.objectContaining({ text: 'One' })])
  $flash()
  expect(lines()).toEqual(['success: Two'])
})

it('shows values in an own text as plain text', () => {
  $flash.info(own`Team ${'<img src=x onerror=alert(1)>'} saved. ${own`<b>Thanks</b>`}`)
  expect(String(shown[0]!.text)).toBe('Team &lt;img src=x onerror=alert(1)&gt; saved. <b>Thanks</b>')
})
