import { expect, it, vi } from 'vitest'
import { listen } from '@/app/events'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import { installPhone } from '../../../../local/phone'
import { askForCard, forgetCard, typedCard } from './askForCard'
import { CreditCardFormCtrl } from './CreditCardFormCtrl'

vi.mock('@/components/layout/popup', () => ({ ask: vi.fn(async () => 'buy') }))

it('passes a scanned card to the order after the member has confirmed', async () => {
  const phone = installPhone('google')
  phone.add('cardScanner')
  const { canScan, scanCard, validate } = CreditCardFormCtrl()
  await vi.waitFor(() => expect(canScan.value).toBe(true))
  forgetCard()
  Object.assign(typedCard, { name: 'Rowan Pike', code: '123' })
  await scanCard()
  phone.state.card = { month: 13, year: 2040, number: '4012 8888 8888 1881' }
  await scanCard()
  const card = askForCard({ button: 'Upgrade Team', question: 'Are you sure?' })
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
  Object.assign(typedCard, { name: 'Rowan Pike', number })
  const card = askForCard({ button: 'Upgrade Team', question: 'Are you sure?' })
  await CreditCardFormCtrl().validate()
  expect(await card).toMatchObject({ creditcardnumber: number, creditcardtype })
})

it('suggests the member’s name for the card, and keeps another name that they have typed', () => {
  useLoginService().updateMember({ id: 5001, firstname: 'Rowan', lastname: 'Pike' }, true)
  forgetCard()
  const { card, prepare } = CreditCardFormCtrl()
  prepare()
  expect(card.name).toBe('Rowan Pike')
  card.name = 'Ash Pike'
  prepare()
  expect(card.name).toBe('Ash Pike')
})
