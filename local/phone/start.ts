import { provideBridge } from '@/bridge'
import { kinds, type PhoneKind } from './kinds'

// "?phone=google" in the address of the page makes it run on a scripted Google phone. This file runs before the app's
// own script.
const kind = new URLSearchParams(location.search).get('phone')

if (kind && Object.hasOwn(kinds, kind)) {
  provideBridge(async () => {
    const { installPhone } = await import('.')
    // The phone's state survives a reload of the page. Tests can also set it before the page loads.
    const phone = installPhone(kind as PhoneKind, JSON.parse(sessionStorage.getItem('phone') ?? '{}'))
    addEventListener('pagehide', () => sessionStorage.setItem('phone', JSON.stringify(phone.state)))

    const send = window.fetch
    window.fetch = (...request) =>
      phone.state.connection === 'none'
        ? Promise.reject(new TypeError('The scripted phone is offline'))
        : send(...request)
    return phone.bridge
  })
}
