import { signal } from '@/bridge/signal'
import type { InAppBrowserFacility, InAppWindow } from '@/bridge/types'

const EVERY = 250

/** In a browser, pages open in tabs. */
export const inAppBrowser: InAppBrowserFacility = {
  open: (address, options, form) =>
    /\bhidden=(yes|1)\b/.test(options) ? hiddenPage(address, form) : pageWindow(address, form),
}

/** Opens a site in a tab, or an address for mail, calls or messages in its app. */
export function openOutside(address: string): boolean {
  if (/^https?:/i.test(address)) return openBlank(address) !== null
  location.href = address
  return true
}

function openBlank(address: string): Window | null {
  const page = window.open('about:blank', '_blank')
  if (!page) return null
  // The new page must not be able to control this one. (With "noopener" `open` wouldn't return the window.)
  page.opener = null
  page.location.replace(address)
  return page
}

function pageWindow(address: string, form?: Record<string, string>): InAppWindow | null {
  const page = form ? window.open('about:blank', newName()) : openBlank(address)
  if (!page) return null
  if (form) {
    post(address, page.name, form)
    page.opener = null
  }

  const signals = windowSignals()
  let loading = true
  // Pages of other sites send no events, so check whether the window has loaded or is closed.
  const timer = setInterval(() => {
    if (loading && hasLoaded(page)) {
      loading = false
      signals.loadStop.tell(address)
    }
    if (page.closed) {
      clearInterval(timer)
      signals.exit.tell()
    }
  }, EVERY)

  // `close` has no effect on pages of other sites, since their opener is removed. The member can close them.
  return { ...signals.listening, show: () => page.focus(), close: () => page.close() }
}

function hasLoaded(page: Window): boolean {
  try {
    return page.location.href !== 'about:blank' && page.document.readyState === 'complete'
  } catch {
    return !page.closed
  }
}

/** Loads the page in a hidden frame, since browsers have no hidden windows. */
function hiddenPage(address: string, form?: Record<string, string>): InAppWindow {
  const signals = windowSignals()
  const frame = document.createElement('iframe')
  frame.name = newName()
  frame.hidden = true
  if (!form) frame.src = address
  document.body.append(frame)
  frame.addEventListener('load', () => signals.loadStop.tell(address))
  if (form) post(address, frame.name, form)

  function close() {
    if (!frame.isConnected) return
    frame.remove()
    signals.exit.tell()
  }

  return {
    ...signals.listening,
    show() {
      pageWindow(address)
      close()
    },
    close,
  }
}

export function windowSignals() {
  const [loadStart, loadStop] = [signal<[string]>(), signal<[string]>()]
  const loadError = signal<Parameters<Parameters<InAppWindow['onLoadError']>[0]>>()
  const exit = signal<[]>()
  const listening = {
    onLoadStart: loadStart.on,
    onLoadStop: loadStop.on,
    onLoadError: loadError.on,
    onExit: exit.on,
  }
  return { loadStart, loadStop, loadError, exit, listening }
}

let opened = 0
const newName = () => `page-${++opened}`

/** Sends the fields in the request's body, so that they appear in no address and no history. */
function post(address: string, target: string, fields: Record<string, string>): void {
  const form = document.createElement('form')
  Object.assign(form, { method: 'post', action: address, target, hidden: true })
  for (const [name, value] of Object.entries(fields)) {
    form.append(Object.assign(document.createElement('input'), { type: 'hidden', name, value }))
  }
  document.body.append(form)
  form.submit()
  form.remove()
}
