import type { CapacitorConfig } from '@capacitor/cli'

/** The phone apps around the built pages: `npm run phone` brings a release into `android/` and `ios/`. */
const config: CapacitorConfig = {
  appId: 'com.qorvanta.golf.razevivez',
  appName: 'QOR Golf',
  webDir: 'dist',
  backgroundColor: '#0C0703',
  zoomEnabled: false,
  android: {
    // The oldest web view that reads the script, as in vite.config.ts. Older ones open the error page.
    minWebViewVersion: 111,
    // `npx cap run android` builds the app for Google Play, with `--flavor amazon` for Amazon's Appstore.
    flavor: 'google',
  },
  server: { errorPath: 'cannot-start.html' },
  plugins: {
    SplashScreen: {
      launchAutoHide: false,
      backgroundColor: '#0C0703',
      androidSplashResourceName: 'splash_logo',
      androidScaleType: 'CENTER',
    },
    StatusBar: { overlaysWebView: true, style: 'DARK' },
    SystemBars: { insetsHandling: 'css', initialViewportFitValueHint: 'cover' },
    PushNotifications: { presentationOptions: ['badge'] },
    Badge: { persist: false, autoClear: true },
    LiveUpdate: {
      // Told no key at all, the plug-in takes whatever it is offered.
      publicKey: process.env.VITE_UPDATE_KEY || 'none',
      readyTimeout: 10_000,
      autoBlockRolledBackBundles: true,
    },
  },
}

export default config
