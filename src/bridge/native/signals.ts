import { App } from '@capacitor/app'
import type { NetworkFacility, Signals, Stop } from '@/bridge/types'
import { onBattery } from './battery'
import { subscription } from './subscription'

export function nativeSignals(network: NetworkFacility): Signals {
  return {
    ready: Promise.resolve(),
    onPause: (listener) => subscription(App.addListener('pause', listener)),
    onResume: (listener) => subscription(App.addListener('resume', listener)),
    onOnline: (listener) => network.onChange((type) => type !== 'none' && listener()),
    onOffline: (listener) => network.onChange((type) => type === 'none' && listener()),
    onBattery,
    onOpenAddress,
  }
}

function onOpenAddress(listener: (address: string) => void): Stop {
  return subscription(App.addListener('appUrlOpen', ({ url }) => listener(url)))
}
