/*
 * Mounts forms in detached elements and submits them with hand-made events. The tests check that
 * forms with the same id don't send at once, that leaving the screen aborts the handler's signal,
 * and that a refusal's reason comes back after another attempt.
 */
import { expect, it, vi } from 'vitest'
import { createApp, h, KeepAlive, nextTick, ref } from 'vue'
import AppForm from './AppForm.vue'
import TextField from './TextField.vue'

/** Opens a form. Set `visible` to false to leave its screen; call `settle` to let the submit handler finish. */
function open(id: string) {
  const [page, visible] = [document.createElement('div'), ref(true)]
  let settle = () => {}
  const send = vi.fn((_visit: AbortSignal) => new Promise<void>((done) => (settle = done)))
  // `KeepAlive` deactivates the form instead of unmounting it, so the `form` element found below
  // is still the right one after the member returns.
  createApp(() =>
    h(KeepAlive, () => (visible.value ? h(AppForm, { id, onValidSubmit: send }) : undefined)),
  ).mount(page)
  const form = page.querySelector('form')!
  return { send, visible, tap: () => form.dispatchEvent(new Event('submit')), settle: () => settle() }
}

it('sends once, however often the member taps, also in another window with the same form', async () => {
  const [screen, window] = [open('contact'), open('contact')]
  screen.tap()
  screen.tap()
  window.tap()
  expect([screen.send, window.send].map(({ mock }) => mock.calls.length)).toEqual([1, 0])
  screen.settle()
  // The other form is free only some time after the handler has finished, so the tap is repeated
  // until one gets through.
  await vi.waitFor(() => {
    window.tap()
    expect(window.send).toHaveBeenCalledOnce()
  })
})

it('tells the handler when the member leaves, and starts anew when they come back', async () => {
  const { send, visible, tap, settle } = open('sign-up')
  tap()
  visible.value = false
  await nextTick()
  expect(send.mock.calls[0]![0].aborted).toBe(true)
  visible.value = true
  settle()
  await vi.waitFor(() => {
    tap()
    expect(send).toHaveBeenCalledTimes(2)
  })
  expect(send.mock.calls[1]![0].aborted).toBe(false)
})

it('gives the reason again if the next value is refused for the same one', async () => {
  const [page, name, invalid] = [document.createElement('div'), ref('Ann'), ref<string>()]
  // The second refusal assigns an equal text, which triggers no change of `invalid`. The reason
  // must return all the same.
  const refuse = async () => (invalid.value = 'Too long')
  const field = () => h(TextField, { label: 'Name', modelValue: name.value, invalid: invalid.value })
  createApp(() => h(AppForm, { onValidSubmit: refuse }, field)).mount(page)
  for (const typed of ['Anna', 'Annabel']) {
    name.value = typed
    await nextTick()
    // `invalid` still holds the old reason in the second round, yet a changed value must clear
    // what is shown.
    expect(page.querySelector('.field-reason')!.textContent).toBe('')
    page.querySelector('form')!.dispatchEvent(new Event('submit'))
    await vi.waitFor(() => expect(page.querySelector('.field-reason')!.textContent).toBe('Too long'))
  }
})
