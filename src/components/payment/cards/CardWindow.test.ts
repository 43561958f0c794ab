import { expect, it, vi } from 'vitest'
import { createApp, h, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { ask } from '@/components/layout/popup'
import { askForCard } from './askForCard'
import CardWindow from './CardWindow.vue'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(async () => 'buy') }))
vi.mock('@/components/layout/AppWindow.vue', () => import('../../../../tests/PlainWindow'))

/** Opens the card window, types these texts into its fields, and taps the button that pays. */
async function type(...texts: string[]) {
  const card = askForCard({ button: 'Upgrade Team', question: 'Are you sure?' })
  const routes = [{ path: '/:rest(.*)*', component: { render: () => null } }]
  const router = createRouter({ history: createMemoryHistory(), routes })
  await router.push('/')
  const root = document.createElement('div')
  createApp(() => h(CardWindow, { open: true }))
    .use(router)
    .mount(root)
  for (const [place, field] of root.querySelectorAll('input').entries()) {
    field.value = texts[place]!
    field.dispatchEvent(new Event('input'))
    await nextTick()
  }
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await nextTick()
  const reasons = [...root.querySelectorAll('.field-reason')].map((reason) => reason.textContent!.trim())
  return {
    card,
    reasons: reasons.filter(Boolean),
    button: root.querySelector('ion-button.submit-button')!.textContent,
  }
}

it('sends a card of any brand after the member has confirmed the payment', async () => {
  const { card, button } = await type('Rowan Pike', '3782 822463 10005', '5/39', '1234')
  expect(button).toBe('Upgrade Team')
  expect(await card).toEqual({
    creditcardname: 'Rowan Pike',
    creditcardnumber: '378282246310005',
    creditcardtype: 'AX',
    creditcardexp: '0539',
    creditcardverif: '1234',
  })
})

it.each([
  [['Rowan Pike', '378282246310005', '5/39', '123'], ['4 digits']],
  [
    ['Rowan Pike', '4111111111111112', '13/39', '12'],
    ['Not a card number', 'MM/YY', '3 digits'],
  ],
])('names what is wrong with the card %j', async (texts, reasons) => {
  vi.mocked(ask).mockClear()
  expect(await type(...texts)).toMatchObject({ reasons })
  expect(ask).not.toHaveBeenCalled()
})
