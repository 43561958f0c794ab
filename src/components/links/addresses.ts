import { ownHost } from '@/app/origins'
import { useSettingsService } from '@/app/settings/SettingsService'

/** The app opens only addresses that begin with these: web pages, mail, calls, text messages and app stores. */
const schemes = ['http', 'https', 'mailto', 'tel', 'sms', 'market', 'amzn', 'samsungapps', 'itms-apps']

const schemeOf = (address: string) => /^([a-z][a-z\d+.-]*):/i.exec(address)?.[1]!.toLowerCase()

export const mayOpen = (address: string) => schemes.includes(schemeOf(address) ?? '')

export const isWebAddress = (address: string) => /^https?:/i.test(address)

/** True if the page belongs to one of the game's own web sites. */
export function isOwnPage(address: string): boolean {
  if (!isWebAddress(address)) return false
  if (ownHost(address)) return true
  const { blogUrl, siteDomain } = useSettingsService()
  const host = hostOf(address)
  return host !== '' && (host === hostOf(blogUrl) || Boolean(siteDomain && host.endsWith(`.${siteDomain}`)))
}

/**
 * Returns the path of the app's screen to which an address leads, or `undefined` if it leads elsewhere. Other sites
 * use "#/" as well, so it counts only in relative addresses and on the game's own sites.
 */
export function screenOf(address: string): string | undefined {
  const scheme = schemeOf(address)
  if (/#\/\w/.test(address) && (!scheme || scheme === 'file' || isOwnPage(address))) {
    return address.slice(address.lastIndexOf('#') + 1)
  }
  if (/^\/\w/.test(address)) return address
  return /^file:\/\//i.test(address) ? address.replace(/^file:\/\/+/i, '/') : undefined
}

export function hostOf(address: string | undefined): string {
  try {
    return new URL(address ?? '').host
  } catch {
    return ''
  }
}
