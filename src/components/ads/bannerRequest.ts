/*
 * Builds the address and the headers of a request for one banner, from the settings, the slot
 * definitions, the page targeting and the current game.
 */
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { DoubleClickProvider, type AdSlot } from './DoubleClickProvider'

/** The ad server's address for a slot's banner. `correlator` marks requests that belong to the same page view. */
export function bannerAddress({ id, name, size, targeting }: AdSlot, correlator: number): string {
  const { ngDfpAlt, source } = useSettingsService()
  const { slots, pageTargeting } = DoubleClickProvider
  // Later entries win: page targeting replaces a slot's value for the same key, and `source`
  // replaces both.
  const facts = new Map([
    ...targeting.map((pair): [string, unknown] => [pair.id, pair.value]),
    ...pageTargeting,
    ['source', source],
  ])
  // The correlator is cut or padded to five digits: 42 becomes 00042 and 1234567 becomes 34567.
  // The separators inside `t` are written already encoded, so the whole list stays one parameter:
  // region%3Dqor%26sport%3Dgolf.
  const tags = [
    `iu=${name}`,
    `sz=${size.join('x')}`,
    `c=${String(correlator).padStart(5, '0').slice(-5)}`,
    `t=${[...facts].map((pair) => pair.map((part) => encodeURIComponent(String(part))).join('%3D')).join('%26')}`,
    `tile=${[...slots.keys()].indexOf(id) + 1}`,
    `u_w=${window.innerWidth}`,
    `u_h=${window.innerHeight}`,
    'm=text/html',
    'mob=js',
  ]
  // `adx` is appended directly, so the configured address has to end with a slash.
  return `${ngDfpAlt}adx?${tags.join('&')}`
}

/**
 * An empty `cookie` leaves the Cookie header out altogether.
 */
export function bannerHeaders(cookie: string): Record<string, string> {
  const { baseUrl, sslUrl, ngDfpAlt, id, version } = useSettingsService()
  const { name, version: system } = bridge().platform
  const host = ngDfpAlt.startsWith('http:') ? sslUrl : baseUrl
  return {
    'User-Agent': `Mozilla/5.0 (Mobile; ${name}; rv:${system}) ${id}/${version}`,
    'Cache-Control': 'max-age=0',
    Referer: `${host}${useGameService().getDetails().url ?? ''}/`,
    'Accept-Charset': 'utf-8',
    Accept: 'text/html',
    ...(cookie && { Cookie: cookie }),
  }
}
