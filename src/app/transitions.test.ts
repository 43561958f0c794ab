import { afterEach, expect, it, vi } from 'vitest'
import { slide } from './transitions'

afterEach(() => void vi.useRealTimers())

it.each(['forward', 'back'] as const)('a screen ignores the second tap of a double tap (%s)', async (way) => {
  vi.useFakeTimers()
  document.documentElement.dataset.animations = 'off'
  const screen = document.body.appendChild(document.createElement('div'))
  await slide(screen, document.createElement('div'), way)
  expect(getComputedStyle(screen).pointerEvents).toBe('none')
  vi.advanceTimersByTime(300)
  expect(getComputedStyle(screen).pointerEvents).not.toBe('none')
})
