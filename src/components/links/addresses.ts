import { ownHost } from '@/app/origins'
import { useSettingsService } from '@/app/settings/SettingsService'

/** Web pages, mail, calls, text messages, and the stores' own addresses. Nothing else is opened. */
const schemes = ['http', 'https', 'mailto', 'tel', 'sms', 'market', 'amzn', 'samsungapps', 'itms-apps']

const schemeOf = (address: string) => /^([a-z][a-z\d+.-]*):/i.exec(address)?.[1]!.toLowerCase()

export const mayOpen = (address: string) => schemes.includes(schemeOf(address) ?? '')

export const isWebAddress = (address: string) => /^https?:/i.test(address)

/** A page of the game's own web sites. */
export function isOwnPage(address: string): boolean {
  if (!isWebAddress(address)) return false
  if (ownHost(address)) return true
  const { blogUrl, siteDomain } = useSettingsService()
  const host = hostOf(address)
  return host !== '' && (host === hostOf(blogUrl) || Boolean(siteDomain && host.endsWith(`.${siteDomain}`)))
}

/**
 * The screen that an address stands for, if it is one of the app's. "#/" makes a screen only of relative
 * and own addresses: other sites have such pages, too.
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
