import { expect, it, vi } from 'vitest'
// Import this before the plug-ins: they look for their native half only once.
import { shell } from '../../../tests/nativeShell'
import { onBattery } from './battery'

it('reports the battery level in percent', async () => {
  shell.answers['Device.getBatteryInfo'] = () => ({ batteryLevel: 0.37, isCharging: true })
  const listener = vi.fn()
  const stop = onBattery(listener)
  await vi.waitFor(() => expect(listener).toHaveBeenCalledWith({ level: 37, plugged: true }))
  stop()
})
