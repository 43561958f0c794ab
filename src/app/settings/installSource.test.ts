/*
 * Runs `installSource` on a table of devices and compares only the resulting source, not the mark
 * or the television flag.
 */
import { expect, it } from 'vitest'
import { installSource } from './installSource'

const chrome = 'AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0 Safari/537.36'
const pixel = `Mozilla/5.0 (Linux; Android 13; Pixel 7) ${chrome}`

// The Windows Phone row also names Android and iPhone, so it passes only while `systemOf` tests
// for Windows first.
it.each([
  // user agent, native system, installing app, expected source
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15', 'web', '', 'iOS'],
  [pixel, 'web', '', 'Android'],
  [pixel, 'android', 'com.android.vending', 'Google'],
  [pixel, 'android', 'com.sec.android.app.samsungapps', 'Samsung'],
  [pixel, 'android', 'com.amazon.venezia', 'Amazon'],
  ['Mozilla/5.0 (Linux; Android 9; KFMAWI Build/PS7327) Silk', 'android', '', 'Amazon'],
  ['Mozilla/5.0 (Windows Phone 10.0; Android 6.0.1; like iPhone) Edge/15.15063', 'web', '', 'Windows'],
  [`Mozilla/5.0 (Windows NT 10.0; Win64; x64) ${chrome} Edg/120.0`, 'web', '', 'Web'],
  [`Mozilla/5.0 (X11; Linux x86_64) ${chrome}`, 'web', '', 'Web'],
  [`Mozilla/5.0 (X11; Linux x86_64) ${chrome}`, 'electron', '', 'App'],
])('%s (%s, installed by "%s") is %s', (userAgent, name, installer, source) => {
  // For 'web', `native` is false and the user agent decides the system; any other name is itself
  // the system.
  const platform = { name, native: name !== 'web', manufacturer: '', installer }
  // Touch, marks and the build flag stay neutral, so they can't decide a row.
  const install = installSource({ platform, userAgent, touch: false, marks: [], forGooglePlay: false })
  expect(install.source).toBe(source)
})
