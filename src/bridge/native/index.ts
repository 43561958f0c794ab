import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { keepAwakeFacility } from '@/bridge/browser/keepAwake'
import type { Bridge } from '@/bridge/types'
import { attribution } from './attribution'
import { badge } from './badge'
import { navigationBar, statusBar } from './bars'
import { documents } from './documents'
import { imageCache } from './images'
import { cookies, http } from './http'
import { inAppBrowserFacility } from './inAppBrowser'
import { keyboardFacility } from './keyboard'
import { networkFacility } from './network'
import { aboutStore, phoneStore } from './phoneStore'
import { installation, platformFacts } from './platform'
import { position } from './position'
import { pushFacility } from './push'
import { quickActionFacility } from './quickActions'
import { rating } from './rating'
import { nativeSignals } from './signals'
import { sounds } from './sounds'
import { splash } from './splash'
import { secure, storage } from './storage'
import { ignoreFailure } from './subscription'
import { openOutside, systemBrowserFacility } from './systemBrowser'
import { telephony } from './telephony'
import { toast } from './toast'
import { updateFacility } from './updates'
import { vibration } from './vibration'

/** Includes only the facilities that the installed app has: new page content may run in an older app. */
export async function nativeBridge(): Promise<Bridge> {
  const has = (plugin: string) => Capacitor.isPluginAvailable(plugin)
  const [facts, network, build] = await Promise.all([platformFacts(), networkFacility(), aboutStore()])
  const platform = { ...facts, installer: build?.installer ?? '' }
  const android = platform.name === 'android'

  // Amazon's devices have Google's plug-in, but not Google's services. Registering there crashes the app.
  const hasPush = has('PushNotifications') && platform.manufacturer !== 'Amazon'

  // Without a listener the page never hears of the back button.
  if (android) void App.addListener('backButton', () => {})

  return {
    platform,
    installation: has('App') ? installation : undefined,
    signals: nativeSignals(network),
    network,
    http: has('CapacitorHttp') ? http : undefined,
    cookies: has('CapacitorCookies') ? cookies : undefined,
    storage: has('Preferences') ? storage : undefined,
    secure: has('SecureStoragePlugin') ? secure : undefined,
    statusBar: has('StatusBar') ? statusBar : undefined,
    navigationBar: android && has('SystemBars') ? navigationBar : undefined,
    keyboard: has('Keyboard') ? keyboardFacility() : undefined,
    splash: has('SplashScreen') ? splash : undefined,
    images: has('Filesystem') ? imageCache() : undefined,
    quickActions: has('AppShortcuts') ? quickActionFacility(android ? 'android' : 'ios') : undefined,
    // Without the key the app couldn't check where downloaded code comes from.
    updates: has('LiveUpdate') && import.meta.env.VITE_UPDATE_KEY ? updateFacility() : undefined,
    push: hasPush ? pushFacility(android) : undefined,
    badge: has('Badge') ? badge : undefined,
    sounds,
    vibration: has('Haptics') ? vibration : undefined,
    rating: !android && has('AppReview') ? rating : undefined,
    inAppBrowser: has('InAppBrowser') ? inAppBrowserFacility(platform.name) : undefined,
    systemBrowser: has('Browser') ? systemBrowserFacility() : { openOutside },
    position: has('Geolocation') ? position : undefined,
    telephony: has('AppLauncher') ? telephony : undefined,
    toast: has('Toast') ? toast : undefined,
    documents: has('Filesystem') && has('FileOpener') ? documents : undefined,
    keepAwake: keepAwakeFacility(),
    attribution: has('Attribution') ? attribution : undefined,
    billing: build && phoneStore(build.store),
    exit: android ? () => ignoreFailure(App.exitApp()) : undefined,
  }
}
