import type { CapacitorConfig } from '@capacitor/cli'
import type { KeyboardResize } from '@capacitor/keyboard'

/** The phone apps around the built pages: `npm run phone` brings a release into `android/` and `ios/`. */
const config: CapacitorConfig = {
  appId: 'com.qorvanta.golf.razevivez',
  appName: 'QOR Golf',
  webDir: 'dist',
  backgroundColor: '#0C0703',
  zoomEnabled: false,
  ios: { contentInset: 'never', scheme: 'QOR Golf' },
  plugins: {
    SplashScreen: { launchAutoHide: false, backgroundColor: '#0C0703', androidScaleType: 'CENTER_CROP' },
    StatusBar: { overlaysWebView: true, style: 'DARK' },
    SystemBars: { insetsHandling: 'css' },
    Keyboard: { resize: 'none' as KeyboardResize.None },
    PushNotifications: { presentationOptions: ['badge'] },
    Badge: { persist: false, autoClear: true },
    LiveUpdate: {
      publicKey: process.env.VITE_UPDATE_KEY,
      readyTimeout: 10_000,
      autoBlockRolledBackBundles: true,
    },
  },
}

export default config
