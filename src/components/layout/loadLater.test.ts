/*
 * Mounts a window whose code fails to load, then loads, and follows `open` and the flash messages
 * through both taps.
 */
import { expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, nextTick, ref } from 'vue'
import { listen } from '@/app/events'
import { loadLater } from './loadLater'

it('loads a window at the next tap when the first tap failed', async () => {
  // With the site unreachable too, recovery shows a message instead of reloading the page.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('No server.')))
  const told = vi.fn()
  listen('flash:message', told)
  let online = false
  const Window = defineComponent({
    props: { open: Boolean },
    setup: (props) => () => props.open && 'Write to us',
  })
  const ContactWindow = loadLater(() =>
    online ? Promise.resolve({ default: Window }) : Promise.reject(new TypeError('Not fetched.')),
  )
  const [page, open] = [document.createElement('div'), ref(false)]
  createApp(() =>
    h(ContactWindow, { open: open.value, 'onUpdate:open': (now: boolean) => (open.value = now) }),
  ).mount(page)
  await nextTick()
  expect(told).not.toHaveBeenCalled()

  open.value = true
  await vi.waitFor(() => expect(told).toHaveBeenCalledOnce())
  // The window is closed before the message is sent, so `open` is already false here.
  expect(open.value).toBe(false)

  online = true
  // `fetching` was cleared after the failure, so this update calls the loader again.
  open.value = true
  await vi.waitFor(() => expect(page.textContent).toBe('Write to us'))
})
