import { provideBridge } from '@/bridge'
import { kinds, type PhoneKind } from './kinds'

// Runs before the app's own script. "?phone=google" in the address makes the page run on such a phone.
const kind = new URLSearchParams(location.search).get('phone')

if (kind && Object.hasOwn(kinds, kind)) {
  provideBridge(async () => {
    const { installPhone } = await import('.')
    // The state survives a reload. Tests can also set it before the page loads.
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
