/*
 * Steps fake time around the loader's 400 ms wait to check when the overlay opens and with which
 * text.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useLoaderService } from './LoaderService'

beforeEach(() => void vi.useFakeTimers())

it('shows no overlay for a short wait', () => {
  const loader = useLoaderService()
  loader.show('Saving…')
  vi.advanceTimersByTime(399)
  loader.hide()
  vi.advanceTimersByTime(1000)
  expect([loader.isShown(), loader.loading]).toEqual([false, ''])
})

it('opens once, with the newest text', () => {
  const loader = useLoaderService()
  loader.show('Saving…')
  vi.advanceTimersByTime(300)
  loader.show('Verifying…')
  // 300 + 100 ms: the wait runs from the first `show`, and the second only replaced the text.
  vi.advanceTimersByTime(100)
  expect([loader.isShown(), loader.loading]).toEqual([true, 'Verifying…'])
  loader.update('Done')
  expect(loader.loading).toBe('Done')
  loader.update('')
  expect(loader.isShown()).toBe(false)
})

it('shows again after it was hidden a moment ago', () => {
  const loader = useLoaderService()
  loader.show('One')
  vi.advanceTimersByTime(400)
  loader.hide()
  // `hide` emptied the old text and `true` brings none, so the default appears.
  loader.show(true)
  vi.advanceTimersByTime(400)
  expect([loader.isShown(), loader.loading]).toEqual([true, 'Loading…'])
})

it('opens the overlay even if its text was emptied before', () => {
  const loader = useLoaderService()
  loader.show('Saving…')
  // The overlay isn't open yet, so this call leaves the timer running.
  loader.update('')
  vi.advanceTimersByTime(400)
  expect(loader.isShown()).toBe(true)
})
