import { SplashScreen } from '@capacitor/splash-screen'
import type { SplashFacility } from '@/bridge/types'
import { ignoreFailure } from './subscription'

export const splash: SplashFacility = {
  show: () => ignoreFailure(SplashScreen.show({ autoHide: false })),
  hide: () => ignoreFailure(SplashScreen.hide()),
}
