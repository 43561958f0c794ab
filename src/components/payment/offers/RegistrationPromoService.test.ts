import { expect, test, vi } from 'vitest'
import { useSettingsService } from '@/app/settings/SettingsService'
import { startGameServer } from '../../../../tests/gameServer'
import { useRegistrationPromoService } from './RegistrationPromoService'

async function begin() {
  const server = startGameServer('picking')
  await vi.waitUntil(() => useSettingsService().started)
  return { ...server, verify: useRegistrationPromoService().verify }
}

test('a valid code is checked only once a day, and a refused one each time', async () => {
  const { sent, replies, verify } = await begin()
  const promo = { code: 'SPRING10', pkgid: '100070', price: 9.95, fantasybucks: 0 }
  expect(await verify(' Spring!10 ')).toEqual(promo)
  expect(await verify('spring10')).toEqual(promo)
  expect(sent.map(({ fields }) => fields.code)).toEqual(['spring10'])
  await expect(verify('later')).rejects.toThrow('Invalid code provided.')
  replies['checkpromo.cgi'] = { error: 'Busy.' }
  await expect(verify('later')).rejects.toThrow('Busy.')
  replies['checkpromo.cgi'] = { promo }
  expect(await verify('later')).toEqual(promo)
})

test('a code that was checked for a sign-up is checked again for an upgrade', async () => {
  const { sent, verify } = await begin()
  await verify('UPFREE', 'registration').catch(() => {})
  await verify('UPFREE', 'upgrade')
  expect(sent.map(({ fields }) => fields.type)).toEqual(['registration', 'upgrade'])
})

test('a member is told if a code is invalid or can’t be checked now', async () => {
  const { sent, replies, verify } = await begin()
  await expect(verify('!!!')).rejects.toThrow('No code provided.')
  expect(sent).toEqual([])
  replies['checkpromo.cgi'] = new Error('down')
  await expect(verify('spring10')).rejects.toThrow('Cannot verify. Check network connection.')
})
