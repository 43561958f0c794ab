import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { keepAwakeFacility } from '../browser/keepAwake'
import { openOutside } from '../browser/windows'
import type { Bridge } from '../types'
import { navigationBar, statusBar } from './bars'
import { keyboardFacility } from './keyboard'
import { networkFacility } from './network'
import { platformFacts } from './platform'
import { position } from './position'
import { nativeSignals } from './signals'
import { splash } from './splash'
import { secure, storage } from './storage'
import { wish } from './subscription'
import { systemBrowserFacility } from './systemBrowser'

/** The facilities whose native half is in the installed app: new page content may run in an older one. */
export async function nativeBridge(): Promise<Bridge> {
  const has = (plugin: string) => Capacitor.isPluginAvailable(plugin)
  const [platform, network] = await Promise.all([platformFacts(), networkFacility()])
  const android = platform.name === 'android'

  // While nobody listens to this signal, the shell keeps the back button from the page altogether.
  if (android) void App.addListener('backButton', () => {})

  return {
    platform,
    signals: nativeSignals(network),
    network,
    storage: has('Preferences') ? storage : undefined,
    secure: has('SecureStoragePlugin') ? secure : undefined,
    statusBar: has('StatusBar') ? statusBar : undefined,
    navigationBar: android && has('SystemBars') ? navigationBar : undefined,
    keyboard: has('Keyboard') ? keyboardFacility() : undefined,
    splash: has('SplashScreen') ? splash : undefined,
    systemBrowser: has('Browser') ? systemBrowserFacility() : { openOutside },
    position: has('Geolocation') ? position : undefined,
    keepAwake: keepAwakeFacility(),
    exit: android ? () => wish(App.exitApp()) : undefined,
  }
}
