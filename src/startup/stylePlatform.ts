import { logger } from '@/app/logger'
import { isAmazon } from '@/app/settings/installSource'
import { bridge } from '@/bridge'
import { colorBars } from '@/components/layout/displayModes'
import { followInsets } from './insets'

const log = logger('Startup')

const IMAGE_QUOTA = 20 * 1024 * 1024

/** Adapts the page to the phone: keyboard, bars, insets and image cache. */
export function stylePlatform(): void {
  const { platform, keyboard, statusBar } = bridge()
  const { body, documentElement } = document
  const version = parseFloat(platform.version)
  keyboard?.hideAccessoryBar()

  if (platform.name === 'ios') {
    statusBar?.setStyle('light')
    // Before iOS 11 the web view reports no insets.
    if (version < 11) documentElement.style.setProperty('--ion-safe-area-top', '20px')
  }

  if (platform.name === 'android') {
    const { userAgent } = navigator
    const marks = [...body.classList]
    body.classList.toggle('tabs-top', version < 8)
    body.classList.toggle('theme-material-you', version >= 12 && !isAmazon({ platform, userAgent, marks }))
    colorBars(marks.includes('mode-dark') ? 'dark' : 'lite')
    if (version >= 6) void followInsets()
  }

  void startImages()
}

async function startImages(): Promise<void> {
  const phone = bridge()
  const { images } = phone
  // Hide the image cache until it is ready. Meanwhile images load from their own addresses.
  phone.images = undefined
  try {
    await images?.start({ quotaBytes: IMAGE_QUOTA })
    phone.images = images
  } catch {
    log.warn('[INIT] Cannot initialize image cache!')
  }
}
