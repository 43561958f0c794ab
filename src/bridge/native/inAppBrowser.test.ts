import { expect, it, vi } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { inAppBrowserFacility } from './inAppBrowser'

const address = 'https://golf.example/shop'

async function open(platform = 'android', form?: Record<string, string>) {
  const openWebView = vi.fn((_options: object) => ({ id: 'ours' }))
  const close = vi.fn()
  shell.answers = { 'InAppBrowser.openWebView': openWebView, 'InAppBrowser.close': close }
  const window = inAppBrowserFacility(platform).open(address, 'toolbar=yes,hidden=yes', form)!
  const heard: string[] = []
  window.onLoadStop(() => heard.push('loaded'))
  window.onLoadError((reason) => heard.push(`failed ${reason.address}`))
  window.onExit(() => heard.push('closed'))
  const tell = (event: string, id = 'ours') => shell.tell(`InAppBrowser.${event}`, { id, url: address })
  await vi.waitFor(() => expect(openWebView).toHaveBeenCalled())
  return { window, heard, tell, close, options: openWebView.mock.calls[0]![0] }
}

it('sends a form in the body of a hidden request', async () => {
  const { options } = await open('android', { email: 'a+b@example.com', password: 'x&y=z "é"' })
  expect(options).toMatchObject({ url: address, hidden: true, method: 'POST' })
  const { body } = options as { body: string }
  expect(Object.fromEntries(new URLSearchParams(body))).toEqual({
    email: 'a+b@example.com',
    password: 'x&y=z "é"',
  })
})

it('has the page’s colors, with six digits for Android', async () => {
  document.body.style.setProperty('--bar', '#0a4')
  document.body.style.setProperty('--on-bar', '#f6eee6')
  expect((await open()).options).toMatchObject({ toolbarColor: '#00aa44', toolbarTextColor: '#f6eee6' })
})

it('reports events of its own window only, and none after it is closed', async () => {
  const { window, heard, tell, close } = await open()
  await tell('browserPageLoaded', 'another')
  await tell('closeEvent', 'another')
  await tell('browserPageLoaded')
  await tell('closeEvent')
  await tell('browserPageLoaded')
  expect(heard).toEqual(['loaded', 'closed'])
  expect(shell.listeners.size).toBe(0)
  window.close()
  await tell('closeEvent')
  expect(close).not.toHaveBeenCalled()
})

const [begun, error, loaded] = ['urlChangeEvent', 'pageLoadError', 'browserPageLoaded']

it.each([
  ['the page itself', 'android', [error], true],
  ['a picture on the page', 'android', [begun, error], false],
  ['the page itself', 'ios', [begun, error], true],
  ['a page that redirects', 'ios', [begun, error, begun], false],
  ['a later page', 'ios', [begun, loaded, error], false],
])('when %s fails on %s', async (_what, platform, events, fails) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { heard, tell } = await open(platform)
  for (const event of events) await tell(event)
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  expect(heard.includes(`failed ${address}`)).toBe(fails)
})

it('reports an error if the phone refuses to open a window', async () => {
  shell.answers = { 'InAppBrowser.openWebView': () => Promise.reject(new Error('No window')) }
  const window = inAppBrowserFacility('ios').open(address, '')!
  const failed = vi.fn()
  window.onLoadError(failed)
  await vi.waitFor(() => expect(failed).toHaveBeenCalledWith({ address, message: 'No window' }))
})
