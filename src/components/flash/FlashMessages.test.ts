/*
 * Mounts the real component and checks where a flash message turns up: in an open window rather
 * than the screen behind it, and in a status region that screen readers announce.
 */
import { createApp, defineComponent, h, provide, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { isOpenKey } from '@/app/usePlace'
import { $flash, own } from '@/components/flash'
import FlashMessages from './FlashMessages.vue'

it('appears on the screen, not in the window that is closing over it', async () => {
  const isOpen = ref(true)
  const Window = defineComponent(() => {
    // Stands in for a window that tells its contents whether it is open; it stays mounted after
    // closing, as during a closing animation.
    provide(isOpenKey, () => isOpen.value)
    return () => h('section', h(FlashMessages))
  })
  const page = document.createElement('div')
  const app = createApp(() => [h('main', h(FlashMessages)), h(Window)])
  app.mount(page)
  const told = (part: string) => page.querySelector(part)!.textContent

  $flash.error('Card refused.')
  await vi.waitFor(() => expect(told('section')).toContain('Card refused.'))
  isOpen.value = false
  $flash.error('Cannot access.')
  await vi.waitFor(() => expect(told('main')).toContain('Cannot access.'))
  expect(told('section')).not.toContain('Cannot access.')
  app.unmount()
})

it('is read by a screen reader, inside the dialog that is open', async () => {
  const page = document.createElement('dialog')
  document.body.append(page)
  page.open = true
  const app = createApp(FlashMessages)
  app.mount(page)
  $flash.error(own`Your card was <b>declined</b>.`)
  // The message appears only after a later render, so the check repeats until it passes. The text
  // shows no tags, so the markup was rendered.
  await vi.waitFor(() =>
    expect(page.querySelector('[role=status]')?.textContent).toContain('Your card was declined.'),
  )
  app.unmount()
})
