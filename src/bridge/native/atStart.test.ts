import { expect, it, vi } from 'vitest'
// Import this before the plug-ins: they look for their native half only once.
import { shell } from '../../../tests/nativeShell'
import { nativeBridge } from '.'

it("opens the app on an Android phone that doesn't answer, before new page content counts as broken", async () => {
  vi.useFakeTimers()
  const silent = vi.fn(() => new Promise(() => {}))
  for (const call of ['Device.getInfo', 'Network.getStatus', 'Store.about']) shell.answers[call] = silent
  const open = vi.fn()
  void nativeBridge().then(open)
  await vi.advanceTimersByTimeAsync(5000)
  expect(silent).toHaveBeenCalledTimes(3)
  expect(open).toHaveBeenCalledWith(expect.objectContaining({ exit: expect.any(Function) }))
})
