/*
 * Drives `ask` with a fake alert whose opening and closing the tests control through promises.
 * Events are broadcast at chosen moments to show that a popup closes without an answer, and that
 * equal questions share one popup.
 */
import { alertController } from '@ionic/core/components'
import { expect, it, vi } from 'vitest'
import { broadcast } from '@/app/events'
import { ask } from './popup'

vi.mock('@ionic/core/components/ion-alert.js', () => ({ defineCustomElement: () => {} }))
vi.mock('@ionic/core/components', () => ({ alertController: { create: vi.fn() } }))
vi.mock('./hideBelow', () => ({ hideBelow: () => () => {} }))

/** The next popup opens as soon as `open` is called. */
function preparePopup() {
  let open = () => {}
  let dismiss = () => {}
  // A promise runs its executor at once, so `open` and `dismiss` are the real resolvers before the
  // popup is built.
  const isOpen = new Promise<void>((done) => (open = done))
  const isClosed = new Promise<void>((done) => (dismiss = done))
  const popup = {
    present: () => isOpen,
    dismiss: vi.fn(dismiss),
    onWillDismiss: () => isClosed,
    onDidDismiss: () => isClosed,
  }
  vi.mocked(alertController.create).mockResolvedValueOnce(popup as never)
  return { popup, open }
}

const question = { text: 'Offline.', choices: { ok: 'OK' }, until: ['app:online'] } as const

it.each([
  ['whose event comes', question, 'app:online'],
  ['whose screen the member leaves', { ...question, until: undefined }, 'screen:changed'],
] as const)('closes a popup %s while it is opening', async (_, question, event) => {
  vi.mocked(alertController.create).mockClear()
  const { popup, open } = preparePopup()
  const answer = ask(question)
  await vi.waitFor(() => expect(alertController.create).toHaveBeenCalledTimes(1))
  // `present()` is still pending, so the event is only remembered; `ask` dismisses the popup once
  // `open()` lets it continue.
  broadcast(event)
  open()
  expect(await answer).toBeUndefined()
  expect(popup.dismiss).toHaveBeenCalledTimes(1)
})

it('opens one popup for a question that is asked twice', async () => {
  vi.mocked(alertController.create).mockClear()
  const { open } = preparePopup()
  // The copy is a different object, but questions are compared by their content.
  const answers = [ask(question), ask({ ...question })]
  open()
  await vi.waitFor(() => expect(alertController.create).toHaveBeenCalled())
  await new Promise((done) => setTimeout(done))
  broadcast('app:online')
  expect(await Promise.all(answers)).toEqual([undefined, undefined])
  expect(alertController.create).toHaveBeenCalledTimes(1)
})

it('asks again if the same words lead to another place', async () => {
  const answers = ['/one', '/two'].map((leadsTo) => ask({ ...question, leadsTo }))
  expect(answers[0]).not.toBe(answers[1])
  // Both questions already listen, as `ask` subscribes before its first wait. They end before
  // creating an alert, so none is prepared.
  broadcast('app:online')
  await Promise.all(answers)
})
