/*
 * Checks that a kept-alive field shows the emptied form value when its screen returns, both for a
 * text without digits and for a full number.
 */
import { expect, it } from 'vitest'
import { createApp, h, KeepAlive, nextTick, ref } from 'vue'
import { phoneRule } from './inputRules'
import TextField from './TextField.vue'

it('is empty when the member returns to an emptied form, whatever they had typed', async () => {
  const [page, visible, value] = [document.createElement('div'), ref(true), ref('')]
  const field = () =>
    h(TextField, {
      label: 'Phone',
      rule: phoneRule,
      modelValue: value.value,
      'onUpdate:modelValue': (now?: string) => (value.value = now!),
    })
  createApp(() => h(KeepAlive, () => (visible.value ? field() : undefined))).mount(page)
  const input = page.querySelector('input')!
  for (const typed of ['call me', '555 010 0123']) {
    visible.value = true
    await nextTick()
    input.value = typed
    input.dispatchEvent(new Event('input'))
    await nextTick()
    visible.value = false
    await nextTick()
    // If the typed text never reached the form, this changes nothing, so the field can't rely on a
    // changed `modelValue` to clear its input.
    value.value = ''
    visible.value = true
    await nextTick()
    expect(input.value).toBe('')
  }
})
