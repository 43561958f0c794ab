import type { InAppBrowserFacility, SystemBrowserFacility } from '@/bridge'
import { signal } from '@/bridge/signal'
import type { Answer } from './trouble'

/** A web page that the app has opened. Tests control it. */
export interface PhoneWindow {
  /** "window": in the app's own web view. "view": in the system's browser view. */
  kind: 'window' | 'view'
  address: string
  options: string
  form?: Record<string, string>
  visible: boolean
  closed: boolean
  /** Lets the page finish loading. */
  load(): void
  /** Lets the page fail to load. */
  fail(message?: string): void
  /** The member closes the page. */
  close(): void
}

export function createWindows(answer: Answer) {
  const windows: PhoneWindow[] = []
  const outside: string[] = []
  /** Sites that the app's windows have visited, and that may have stored cookies there. */
  const cookies = new Set<string>()

  const inAppBrowser: InAppBrowserFacility = {
    clearCookies: () => answer('inAppBrowser.clearCookies', () => cookies.clear()),
    open(address, options, form) {
      cookies.add(new URL(address).origin)
      const [loadStart, loadStop, exit] = [signal<[string]>(), signal<[string]>(), signal<[]>()]
      const loadError = signal<[{ address: string; message?: string }]>()
      const page: PhoneWindow = {
        kind: 'window',
        address,
        options,
        form,
        visible: !/\bhidden=(yes|1)\b/.test(options),
        closed: false,
        load() {
          loadStart.tell(address)
          loadStop.tell(address)
        },
        fail: (message) => loadError.tell({ address, message }),
        close() {
          if (page.closed) return
          page.closed = true
          page.visible = false
          exit.tell()
        },
      }
      windows.push(page)
      return {
        show: () => void (page.visible = true),
        close: page.close,
        onLoadStart: loadStart.on,
        onLoadStop: loadStop.on,
        onLoadError: loadError.on,
        onExit: exit.on,
      }
    },
  }

  const systemBrowser: SystemBrowserFacility = {
    openView: (address, on) =>
      answer('systemBrowser.openView', () => {
        const page: PhoneWindow = {
          kind: 'view',
          address,
          options: '',
          visible: true,
          closed: false,
          load: () => on.loaded?.(),
          // If a page can't be loaded, the system's browser view shows an error page and doesn't tell the app.
          fail: () => {},
          close() {
            if (page.closed) return
            page.closed = true
            page.visible = false
            on.closed?.()
          },
        }
        windows.push(page)
        on.opened?.()
      }),
    closeView: () => windows.findLast((page) => page.kind === 'view')?.close(),
    openOutside(address) {
      outside.push(address)
      return true
    },
  }

  return { windows, outside, cookies, inAppBrowser, systemBrowser }
}
