import { defineConfig } from '@playwright/test'
import { findBrowser } from './scripts/browser.mjs'

/**
 * Chromium's address bar loads two pages of its own for each test, which takes half of the processor time. The first two
 * names turn them off. The others are those that Playwright turns off, since this list replaces Playwright's.
 */
const unusedFeatures = [
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'TcpPortRandomizationWin',
  'ThirdPartyStoragePartitioning',
]

/** Journeys through the built app (`vite build --mode desk`), each with a fresh season of its own. */
export default defineConfig({
  testDir: 'tests/journeys',
  testMatch: '*.test.ts',
  fullyParallel: true,
  workers: '75%',
  // A busy machine is no fault of the app.
  timeout: 120_000,
  expect: { timeout: 30_000 },
  forbidOnly: !!process.env.CI,
  reporter: 'line',
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    reducedMotion: 'reduce',
    launchOptions: { executablePath: findBrowser(), args: [`--disable-features=${unusedFeatures}`] },
    // Pictures of each step would take a third of the processor time.
    trace: { mode: 'retain-on-failure', screenshots: false, snapshots: false },
    screenshot: 'only-on-failure',
  },
})
