import type { CapacitorConfig } from '@capacitor/cli'

/** Settings of the phone apps. `npm run phone` copies them into `android/` and `ios/`, with the built pages. */
const config: CapacitorConfig = {
  appId: 'com.qorvanta.golf.razevivez',
  appName: 'QOR Golf',
  webDir: 'dist',
  backgroundColor: '#0C0703',
  zoomEnabled: false,
  android: {
    // The oldest web view that can run the app, as in vite.config.ts. Phones with an older one show `errorPath`.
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
      // Without any key the plug-in would accept unsigned content. "none" makes it refuse everything.
      publicKey: process.env.VITE_UPDATE_KEY || 'none',
      readyTimeout: 10_000,
      autoBlockRolledBackBundles: true,
    },
  },
}

export default config
