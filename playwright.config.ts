import { defineConfig } from '@playwright/test'
import { findBrowser } from './scripts/browser.mjs'

/** Journeys through the built app (`vite build --mode desk`), each with a fresh season of its own. */
export default defineConfig({
  testDir: 'tests/journeys',
  testMatch: '*.test.ts',
  fullyParallel: true,
  workers: 4,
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
    launchOptions: { executablePath: findBrowser() },
    trace: 'retain-on-failure',
  },
})
