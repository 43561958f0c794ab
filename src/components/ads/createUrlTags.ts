import { useHttpService } from '@/app/HttpService'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { bannerAddress, bannerHeaders } from './bannerRequest'
import { createAdCookies } from './createAdCookies'
import { DoubleClickProvider, type AdSlot } from './DoubleClickProvider'
import { type Banner, parseBanner } from './parseBanner'

const log = logger('Ads')

type Headers = Record<string, string>

/** Banners in the installed app. It requests each banner's markup and runs none of its scripts. */
export function createUrlTags(place: (id: string, banner?: Banner) => void) {
  const settings = useSettingsService()
  const cookies = createAdCookies(settings.ngDfpAlt)
  let correlator = Math.ceil(Math.random() * 99_999)

  /** In debug mode, sends no cookies, so that each request counts as a new visitor. */
  function cookieHeader(): string {
    if (!settings.debug) return cookies.replay()
    cookies.clear()
    return ''
  }

  async function get(address: string, headers: Headers): Promise<string> {
    const { http } = bridge()
    if (!http) {
      const { ok, status, body } = await useHttpService().call('GET', address, null, headers)
      if (!ok) throw new Error(`Status ${status}`)
      return String(body)
    }
    const reply = await http.get(address, headers)
    if (reply.status < 200 || reply.status > 299) throw new Error(`Status ${reply.status}`)
    cookies.capture(reply.cookies)
    return reply.body
  }

  /** Requests the tracking pixel, so that the ad server can tell which ad led to the app. */
  async function track(headers: Headers): Promise<Headers> {
    try {
      const address = `${settings.ngDfpPix}?value=0&guid=ON&script=0`
      await get(address, { ...headers, Accept: 'image/gif' })
      const { Cookie: _, ...others } = headers
      return others
    } catch (reason) {
      log.warn('No pixel:', reason)
      return headers
    }
  }

  async function show(slot: AdSlot): Promise<void> {
    const address = bannerAddress(slot, correlator)
    let headers = bannerHeaders(cookieHeader())
    // Let the screen's own requests go first.
    await new Promise((later) => setTimeout(later, 250))
    if (DoubleClickProvider.trackingCookie) headers = await track(headers)
    try {
      const banner = parseBanner(await get(address, headers))
      // Show the banner only once its picture has loaded.
      if (!banner || !(await hasLoaded(banner.image.src))) return place(slot.id)
      place(slot.id, banner)
    } catch (reason) {
      // The request has failed. Keep the banner that is on the screen.
      log.warn(`[${slot.id}]`, reason)
    }
  }

  return {
    show,
    async refresh(slots: AdSlot[]): Promise<void> {
      correlator++
      await Promise.all(slots.map(show))
    },
  }
}

const hasLoaded = (address: string) =>
  new Promise<boolean>((done) => {
    const image = new Image()
    image.onload = () => done(true)
    image.onerror = () => done(false)
    image.src = address
  })
