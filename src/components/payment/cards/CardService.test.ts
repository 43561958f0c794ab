import { afterEach, expect, it, vi } from 'vitest'
import { useLoginService } from '@/components/login/LoginService'
import { useCardService } from './CardService'

afterEach(() => vi.useRealTimers())

const signIn = (id: number, token: string) => useLoginService().updateMember({ id, token }, true)
const card = (number: string, exp: string) => ({
  creditcardname: 'Rowan Pike',
  creditcardnumber: number,
  creditcardexp: exp,
  creditcardverif: '123',
})

it('saves cards encrypted, only for their member, and only until they expire', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23), toFake: ['Date'] })
  signIn(5001, 'tk5001')
  const cards = useCardService()
  await Promise.all([
    cards.addOption(card('4111 1111 1111 1111', '12/26')),
    cards.addOption(card('5500 0000 0000 0004', '0528')),
    cards.addOption(card('4000 0000 0000 0002', '11/2026')),
  ])
  await cards.addOption(card('5500-0000-0000-0004', '06 / 2029'))
  expect(await cards.getActive()).toEqual([
    { name: 'Rowan Pike', number: '4111111111111111', exp: '1226' },
    { name: 'Rowan Pike', number: '5500000000000004', exp: '062029' },
  ])
  expect(JSON.stringify({ ...localStorage })).not.toMatch(/4111|Rowan/)

  vi.setSystemTime(new Date(2027, 0, 1, 0))
  expect(await cards.getActive()).toHaveLength(1)
  vi.setSystemTime(new Date(2027, 0, 1, 2))
  expect(await cards.getActive()).toEqual([])
})

it('never shows the cards of another member', async () => {
  signIn(5001, 'tk5001')
  const cards = useCardService()
  await cards.addOption(card('4111111111111111', '12/99'))
  for (const [id, token] of [
    [5002, 'tk5002'],
    [5001, 'another'],
  ] as const) {
    signIn(id, token)
    useLoginService().getMember()!.token = token
    expect(await cards.getActive()).toEqual([])
  }
})
