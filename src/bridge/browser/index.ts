/*
 * Puts together the bridge for a plain browser from the facilities beside it, with fixed platform
 * details that mark it as not native.
 */
import type { Bridge } from '@/bridge/types'
import { keepAwakeFacility } from './keepAwake'
import { positionFacility } from './position'
import { browserSignals } from './signals'
import { inAppBrowser, openOutside } from './windows'

/**
 * `position` and `keepAwake` are undefined where the browser lacks them, so callers must check
 * before use.
 */
export function browserBridge(): Bridge {
  return {
    platform: {
      name: 'web',
      native: false,
      version: '',
      model: '',
      manufacturer: '',
      virtual: false,
      installer: '',
      debugBuild: false,
      deviceName: '',
      bridgeVersion: '',
    },
    signals: browserSignals(),
    inAppBrowser,
    systemBrowser: { openOutside },
    position: positionFacility(),
    keepAwake: keepAwakeFacility(),
  }
}
