import type { Insets, PlatformFacts } from '@/bridge'

interface Kind {
  platform: Pick<PlatformFacts, 'name' | 'version' | 'model' | 'manufacturer' | 'installer'>
  userAgent: string
  insets: Insets
  /** Height of the bar with Android's navigation buttons, in px. */
  navigationBar: number
  /** The type of the mobile network. "NONE" for devices that can't make calls. */
  phoneType: string
}

const android = (device: string) =>
  `Mozilla/5.0 (Linux; Android ${device}; wv) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/141.0.0.0 Mobile Safari/537.36`

export const kinds = {
  iphone: {
    platform: {
      name: 'ios',
      version: '18.5',
      model: 'iPhone15,2',
      manufacturer: 'Apple',
      installer: '',
    },
    userAgent:
      'Mozilla/5.0 (iPhone; CPU iPhone OS 18_5 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148',
    insets: { top: 59, right: 0, bottom: 34, left: 0 },
    navigationBar: 0,
    phoneType: 'GSM',
  },
  google: {
    platform: {
      name: 'android',
      version: '15',
      model: 'Pixel 8',
      manufacturer: 'Google',
      installer: 'com.android.vending',
    },
    userAgent: android('15; Pixel 8 Build/AP4A.250105.002'),
    insets: { top: 48, right: 0, bottom: 24, left: 0, mode: 'app' },
    navigationBar: 24,
    phoneType: 'GSM',
  },
  amazon: {
    platform: {
      name: 'android',
      version: '11',
      model: 'KFRAWI',
      manufacturer: 'Amazon',
      installer: 'com.amazon.venezia',
    },
    userAgent: android('11; KFRAWI Build/RS8332.3115N'),
    insets: { top: 24, right: 0, bottom: 0, left: 0, mode: 'app' },
    navigationBar: 48,
    phoneType: 'NONE',
  },
  samsung: {
    platform: {
      name: 'android',
      version: '14',
      model: 'SM-S921B',
      manufacturer: 'samsung',
      installer: 'com.sec.android.app.samsungapps',
    },
    userAgent: android('14; SM-S921B Build/UP1A.231005.007'),
    insets: { top: 32, right: 0, bottom: 48, left: 0, mode: 'app' },
    navigationBar: 48,
    phoneType: 'GSM',
  },
} satisfies Record<string, Kind>

export type PhoneKind = keyof typeof kinds
