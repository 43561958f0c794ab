import { createApp, defineComponent, h, provide, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { isOpenKey } from '@/app/usePlace'
import { $flash } from '@/components/flash'
import FlashMessages from './FlashMessages.vue'

it('tells the screen, not the window that is closing over it', async () => {
  const isOpen = ref(true)
  const Window = defineComponent(() => {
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
