import type { PlatformFacts } from '@/bridge'

export type Source = 'iOS' | 'Amazon' | 'Google' | 'Samsung' | 'Android' | 'Windows' | 'App' | 'Web'

interface Device {
  platform: Pick<PlatformFacts, 'name' | 'native' | 'manufacturer' | 'installer'>
  userAgent: string
  /** A touch screen: an iPad calls itself a Mac. */
  touch: boolean
  /** Style classes of the page's body; a store's build may bring its own mark. */
  marks: string[]
  forGooglePlay: boolean
}

interface Install {
  source: Source
  /** Style class that shows or hides elements for one store. */
  mark?: string
  /** A television: it stays where it is and knows no position. */
  television?: boolean
}

/** Platform and store that the app came from; a phone's browser counts as the phone. */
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
  // Old Windows phones name Android and iPhone too, to be served their pages. Today's Edge says "Edg/".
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
