import { expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { ask } from '@/components/layout/popup'
import { installPhone } from '../../../../local/phone'
import { askForCard, typedCard } from './askForCard'
import { CreditCardFormCtrl } from './CreditCardFormCtrl'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(async () => 'buy') }))

it('passes a scanned card to the order after the member has confirmed', async () => {
  const phone = installPhone('google')
  phone.add('cardScanner')
  const { canScan, scanCard, validate } = CreditCardFormCtrl()
  await vi.waitFor(() => expect(canScan.value).toBe(true))
  const card = askForCard({ button: 'Upgrade Team', question: 'Are you sure?' })
  Object.assign(typedCard, { name: 'Rowan Pike', code: '123' })
  await scanCard()
  phone.state.card = { month: 13, year: 2040, number: '4012 8888 8888 1881' }
  await scanCard()
  await validate()
  expect(await card).toEqual({
    creditcardname: 'Rowan Pike',
    creditcardnumber: '4012888888881881',
    creditcardtype: 'VS',
    creditcardexp: '0539',
    creditcardverif: '123',
  })
})

it('refuses a brand that the game doesn’t accept, and asks no further question', async () => {
  const told = vi.fn()
  listen('flash:message', (messages) => told(messages))
  vi.mocked(ask).mockClear()
  typedCard.number = '3530111333300000'
  await CreditCardFormCtrl().validate()
  expect(told).toHaveBeenLastCalledWith([expect.objectContaining({ text: 'Declined. jcb not accepted.' })])
  expect(ask).not.toHaveBeenCalled()
})

it.each([
  ['4111111111111111', 'VS'],
  ['5555555555554444', 'MC'],
  ['378282246310005', 'AX'],
  ['6011111111111117', 'DS'],
])('sends the brand of card %s as %s', async (number, creditcardtype) => {
  const card = askForCard({ button: 'Upgrade Team', name: 'Rowan Pike', question: 'Are you sure?' })
  typedCard.number = number
  await CreditCardFormCtrl().validate()
  expect(await card).toMatchObject({ creditcardnumber: number, creditcardtype })
})
