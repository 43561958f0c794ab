import { SplashScreen } from '@capacitor/splash-screen'
import type { SplashFacility } from '@/bridge/types'
import { wish } from './subscription'

export const splash: SplashFacility = {
  show: () => wish(SplashScreen.show({ autoHide: false })),
  hide: () => wish(SplashScreen.hide()),
}
