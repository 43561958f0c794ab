import type { PlatformFacts } from '@/bridge'

export type Source = 'iOS' | 'Amazon' | 'Google' | 'Samsung' | 'Android' | 'Windows' | 'App' | 'Web'

interface Device {
  platform: Pick<PlatformFacts, 'name' | 'native' | 'manufacturer' | 'installer'>
  userAgent: string
  /** The device has a touch screen. This tells an iPad from a Mac, since both call themselves a Mac. */
  touch: boolean
  /** CSS classes of the page's body. A build for one store may add its own. */
  marks: string[]
  forGooglePlay: boolean
}

interface Install {
  source: Source
  /** A CSS class for the body. Styles use it to show or hide elements for one store. */
  mark?: string
  /** Televisions can't tell their position, so the app doesn't ask for it. */
  television?: boolean
}

/** Returns the store that the app was installed from. In a phone's browser, returns the phone's platform. */
export function installSource(device: Device): Install {
  const { platform, userAgent, marks } = device
  const { installer } = platform
  const system = platform.native ? platform.name : systemOf(device)

  if (system === 'ios') return { source: 'iOS' }
  if (system === 'android') {
    if (isAmazon(device)) {
      return { source: 'Amazon', mark: 'platform-amazon-fireos', television: /\bAFT/.test(userAgent) }
    }
    if (
      device.forGooglePlay ||
      installer.startsWith('com.android.vending') ||
      marks.includes('platform-google-play')
    ) {
      return { source: 'Google', mark: 'platform-google-play', television: /\bGoogleTV\b/i.test(userAgent) }
    }
    if (installer.includes('samsung') || marks.includes('platform-galaxy-store')) {
      return { source: 'Samsung', mark: 'platform-galaxy-store', television: /\bSMART-TV\b/.test(userAgent) }
    }
    return { source: 'Android' }
  }
  if (system === 'windows') return { source: 'Windows' }
  return { source: platform.native ? 'App' : 'Web' }
}

function systemOf({ userAgent, touch }: Device): string {
  // Old Windows phones also name Android and iPhone in their user agent. Today's Edge says "Edg/", without the "e".
  if (/Windows Phone|Edge\//.test(userAgent)) return 'windows'
  if (/\b(iPhone|iPad|iPod)/i.test(userAgent) || (touch && /Macintosh/.test(userAgent))) return 'ios'
  return /Android/i.test(userAgent) ? 'android' : 'web'
}

export function isAmazon({ platform, userAgent, marks }: Omit<Device, 'forGooglePlay' | 'touch'>): boolean {
  return (
    /\b(fireos|kindle)\b/i.test(userAgent) ||
    /\b(KF|AFT)[A-Z0-9]+ Build/.test(userAgent) ||
    platform.manufacturer.toLowerCase() === 'amazon' ||
    platform.installer.startsWith('com.amazon.') ||
    marks.includes('platform-amazon-fireos')
  )
}
