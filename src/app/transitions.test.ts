import { afterEach, expect, it, vi } from 'vitest'
import { slide } from './transitions'

afterEach(() => void vi.useRealTimers())

it.each(['forward', 'back'] as const)('screens ignore the second tap of a double tap (%s)', async (way) => {
  vi.useFakeTimers()
  document.documentElement.dataset.animations = 'off'
  const [screen, former] = [document.createElement('div'), document.createElement('div')]
  document.body.append(former, screen)
  const takesTaps = () => [screen, former].map((page) => getComputedStyle(page).pointerEvents !== 'none')
  await slide(screen, former, way)
  expect(takesTaps()).toEqual([false, false])
  vi.advanceTimersByTime(300)
  expect(takesTaps()).toEqual([true, true])
})
