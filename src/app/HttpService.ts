import { defineStore } from 'pinia'
import { useSettingsService } from '@/app/settings/SettingsService'
import { logger } from './logger'
import { ownHost } from './origins'
import { decoded } from './readers'

const log = logger('HttpService')

type Value = string | number | boolean | null | undefined
/** Request parameters, sent in this order. A list is sent as one parameter for each entry, all with the same name. */
export type Params = Record<string, unknown>

export interface Outcome {
  /** The server answered with a status from 200 to 299. The body may still report an error. */
  ok: boolean
  /** HTTP status, or 0 when no reply arrived. */
  status: number
  body: unknown
}

const TIMEOUT = 50_000

export const useHttpService = defineStore('HttpService', () => {
  /** Sends one request. Never rejects: the result says whether it worked. */
  async function call(
    action: 'GET' | 'POST',
    url: string,
    data?: Params | null,
    headers: Record<string, string> = {},
    signal?: AbortSignal,
  ): Promise<Outcome> {
    const params = ownHost(url) ? identified(data ?? {}) : data
    const request: RequestInit = { method: action, headers, cache: 'no-store', credentials: 'omit' }
    let address = url
    if (action === 'POST') {
      const type = Object.entries(headers).find(([name]) => name.toLowerCase() === 'content-type')?.[1]
      if (!type) {
        request.headers = { ...headers, 'Content-Type': 'application/x-www-form-urlencoded; charset=UTF-8' }
      }
      if (type?.includes('json') && params) request.body = JSON.stringify(params)
      else request.body = encodeForm(params) || null
    } else {
      const query = encodeForm(params)
      if (query) address += (url.includes('?') ? '&' : '?') + query
    }
    log.debug(`Calling: ${address}`)
    const limit = new AbortController()
    const stop = () => limit.abort()
    const timer = setTimeout(stop, TIMEOUT)
    signal?.addEventListener('abort', stop)
    try {
      const reply = await fetch(address, { ...request, signal: limit.signal })
      return { ok: reply.ok, status: reply.status, body: decode(await reply.text()) }
    } catch {
      await pageInUse()
      return { ok: false, status: 0, body: '' }
    } finally {
      clearTimeout(timer)
    }
  }

  // ---------------------------------------------------------------- cookies of the app's own page
  // No screen uses `getCookies`, `getCookie` or `setCookie` so far.

  function getCookies(): Record<string, string> {
    const pairs = document.cookie.split('; ').filter(Boolean)
    const cookies = Object.fromEntries(
      pairs.map((pair) => {
        const [name = '', ...value] = pair.split('=')
        return [decoded(name), decoded(value.join('='))]
      }),
    )
    log.debug('Cookies:', Object.keys(cookies))
    return cookies
  }

  const getCookie = (key: string): string | undefined => getCookies()[key]

  /** Sets a session cookie, which the browser deletes when the web view closes. */
  function setCookie(key: string, value: string): void {
    document.cookie = `${encodeURIComponent(key)}=${encodeURIComponent(value)}`
  }

  function removeCookie(key: string): void {
    document.cookie = `${encodeURIComponent(key)}=; expires=Thu, 01 Jan 1970 00:00:00 GMT`
  }

  return { call, getCookie, getCookies, setCookie, removeCookie }
})

let isLeaving = false
addEventListener('pagehide', () => (isLeaving = true))
addEventListener('pageshow', () => (isLeaving = false))

/**
 * Waits while the page is closing. A page reload aborts the running requests: reporting them as failed would make
 * callers undo an order that has to be finished after the reload.
 */
const pageInUse = () => isLeaving && new Promise((back) => addEventListener('pageshow', back, { once: true }))

/** Adds the ids of app and member to a request for the game's own hosts, after the caller's parameters. */
function identified(data: Params): Params {
  const settings = useSettingsService()
  const token = settings.get('authid')
  const suffix = settings.source && settings.source !== 'Web' ? `-${settings.source.toLowerCase()}` : ''
  const params: Params = { ...data }
  if (settings.id) params.appid = settings.id
  if (token && !('a' in params)) params.a = token
  if (!('originated' in params)) params.originated = settings.region
  if (!('version' in params)) params.version = settings.version + suffix
  if (!('l' in params)) params.l = 'json'
  return params
}

function encodeForm(params: Params | null | undefined): string {
  return Object.entries(params ?? {})
    .flatMap(([name, value]) => pairs(name, value as Value | Value[]))
    .join('&')
}

function pairs(name: string, value: Value | Value[]): string[] {
  if (Array.isArray(value)) return value.flatMap((one) => pairs(name, one))
  if (value === null || value === undefined) return []
  return [`${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`]
}

function decode(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
