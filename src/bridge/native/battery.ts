import { Device } from '@capacitor/device'
import { on } from '@/bridge/browser/signals'
import type { Signals } from '@/bridge/types'

const EVERY = 60_000

/** The plug-in sends no events. Ask it now, once a minute, and whenever the app returns. */
export const onBattery: Signals['onBattery'] = (listener) => {
  let last = ''
  const ask = async () => {
    if (document.hidden) return
    const battery = await Device.getBatteryInfo().catch(() => undefined)
    if (!battery) return
    const level = battery.batteryLevel === undefined ? null : Math.round(battery.batteryLevel * 100)
    const plugged = battery.isCharging ?? false
    if (`${level} ${plugged}` === last) return
    last = `${level} ${plugged}`
    listener({ level, plugged })
  }
  const timer = setInterval(ask, EVERY)
  const stop = on(document, 'visibilitychange', ask)
  void ask()
  return () => {
    clearInterval(timer)
    stop()
  }
}
