import { logger } from '@/app/logger'
import { isRecord } from '@/app/readers'
import { bridge } from '@/bridge'

const log = logger('Ads')
const ITEM = 'ad-cookies'

/** Sent until the ad server has set its own cookies. */
const PLACEHOLDERS = { test_cookie: 'CheckForPermission' }

/** The ad server's cookies. The page can neither read nor send them itself. */
export function createAdCookies(server: string) {
  const { protocol, hostname } = new URL(server)
  const domain = hostname.split('.').slice(-2).join('.')
  const cookies = new Map(Object.entries(load()))

  /** Gives a cookie to the web view, which loads the pictures. */
  const share = (name: string, value: string) =>
    bridge()
      .cookies?.set(`${protocol}//${domain}`, name, value)
      .catch((reason) => log.warn('Cookie not shared:', reason))

  return {
    /** Each text is one cookie with its attributes, as in a reply's header. */
    capture(texts: string[]): void {
      for (const text of texts) {
        const [, name, whole = ''] = /^([^=]+)=(.*)$/s.exec(text) ?? []
        if (!name) continue
        const value = whole.split(';')[0]!
        if (value) cookies.set(name, value)
        else cookies.delete(name)
        void share(name, whole)
      }
      if (texts.length) save(Object.fromEntries(cookies))
    },

    replay(): string {
      const own = Object.fromEntries(cookies)
      const all = Object.entries({ ...own, ...PLACEHOLDERS, ...own })
      for (const [name, value] of all) void share(name, `${value}; Path=/; Domain=.${domain}`)
      return all.map((pair) => pair.join('=')).join('; ')
    },

    clear(): void {
      cookies.clear()
      localStorage.removeItem(ITEM)
    },
  }
}

function load(): Record<string, string> {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(ITEM) ?? '{}')
    return isRecord(kept) ? (kept as Record<string, string>) : {}
  } catch (reason) {
    log.warn('Cookies not readable:', reason)
    return {}
  }
}

function save(cookies: Record<string, string>): void {
  try {
    localStorage.setItem(ITEM, JSON.stringify(cookies))
  } catch (reason) {
    log.warn('Cookies not kept:', reason)
  }
}
