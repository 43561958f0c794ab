import type { Signals, Stop } from '@/bridge/types'

/** In a browser the app counts as paused while its page is hidden. */
export function browserSignals(): Signals {
  return {
    ready: Promise.resolve(),
    onPause: (listener) => onVisibility('hidden', listener),
    onResume: (listener) => onVisibility('visible', listener),
    onOnline: (listener) => on(window, 'online', listener),
    onOffline: (listener) => on(window, 'offline', listener),
    onBattery,
    // A browser opens an address by loading the page anew, so the running page never gets this event.
    onOpenAddress: () => () => {},
  }
}

export function on(target: EventTarget, name: string, listener: () => void): Stop {
  target.addEventListener(name, listener)
  return () => target.removeEventListener(name, listener)
}

function onVisibility(state: DocumentVisibilityState, listener: () => void): Stop {
  return on(document, 'visibilitychange', () => {
    if (document.visibilityState === state) listener()
  })
}

interface Battery extends EventTarget {
  level: number
  charging: boolean
}

function onBattery(listener: Parameters<Signals['onBattery']>[0]): Stop {
  const stops: Stop[] = []
  let stopped = false
  const ask = (navigator as { getBattery?(): Promise<Battery> }).getBattery
  // Not all browsers report the battery.
  void ask?.call(navigator).then(
    (battery) => {
      if (stopped) return
      const tell = () => listener({ level: Math.round(battery.level * 100), plugged: battery.charging })
      stops.push(on(battery, 'levelchange', tell), on(battery, 'chargingchange', tell))
      tell()
    },
    () => {},
  )
  return () => {
    stopped = true
    for (const stop of stops) stop()
  }
}
