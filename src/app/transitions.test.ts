/*
 * Checks that `slide` lays a cover over the screens in both directions and takes it away again.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { slide } from './transitions'

afterEach(() => void vi.useRealTimers())

it.each(['forward', 'back'] as const)('a cover takes the second tap of a double tap (%s)', async (way) => {
  vi.useFakeTimers()
  // Without motion `slide` returns before any animation, but the cover is already in place by
  // then.
  document.documentElement.dataset.animations = 'off'
  const area = document.body.appendChild(document.createElement('div'))
  const [screen, former] = [document.createElement('div'), document.createElement('div')]
  area.append(former, screen)
  const isCovered = () => area.lastElementChild !== screen
  await slide(screen, former, way)
  expect(isCovered()).toBe(true)
  vi.advanceTimersByTime(300)
  expect(isCovered()).toBe(false)
})
