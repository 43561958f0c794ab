import { CapacitorCookies, CapacitorHttp } from '@capacitor/core'
import type { CookieFacility, HttpFacility } from '@/bridge/types'

export const http: HttpFacility = {
  async get(address, headers) {
    const reply = await CapacitorHttp.get({ url: address, headers, responseType: 'text' })
    const cookies = new Headers(reply.headers).get('set-cookie') ?? ''
    // The phone joins all cookies with commas. Dates contain commas, too, so split only where another cookie's name
    // follows.
    return {
      status: reply.status,
      body: String(reply.data),
      cookies: cookies ? cookies.split(/,\s*(?=[^;,=\s]+=)/) : [],
    }
  },
}

export const cookies: CookieFacility = {
  set: (url, key, value) => CapacitorCookies.setCookie({ url, key, value }),
}
