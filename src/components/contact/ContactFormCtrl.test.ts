/*
 * Follows one draft of the contact form through two openings, a change of the member's data,
 * sending and sign-out. Fields the member has typed in win over the account's data until the
 * message is sent; untouched ones follow the account.
 */
import { expect, it } from 'vitest'
import { useLoginService } from '@/components/login/LoginService'
import { openScreen } from '../../../tests/openScreen'
import { playAs } from '../../../tests/playAs'
import { ContactFormCtrl } from './ContactFormCtrl'

it('has the member’s name and address as they are now, and keeps what they have typed until it is sent', async () => {
  const { world } = await playAs('rowan', '1501')
  const open = async () => (await openScreen('/member/contact', () => ContactFormCtrl())).screen
  const { form, prepare, send } = await open()
  prepare()
  Object.assign(form, { phone: '5555550199', problem: 'Other', message: 'I have moved' })
  // Lets pending reactions to the typed values run before the member's data change.
  await null
  const login = useLoginService()
  login.updateMember({ ...login.getMember(), email: 'new@example.com', address: { homephone: '5555550100' } })
  const typed = { email: 'new@example.com', phone: '5555550199', message: 'I have moved' }
  expect(form).toMatchObject(typed)

  // A second form picks up the same draft, typed phone number included.
  const later = await open()
  later.prepare()
  expect(later.form).toMatchObject(typed)
  await send(new AbortController().signal)
  expect(world.outbox.contact).toMatchObject([typed])
  later.prepare()
  expect(later.form).toMatchObject({ email: 'new@example.com', phone: '5555550100', message: '' })

  // Without a member there is nothing to fill in, so after sending every field must be empty.
  login.logout()
  later.prepare()
  Object.assign(later.form, { fullname: 'Ann Other', email: 'ann@example.com', message: 'Help' })
  await later.send(new AbortController().signal)
  later.prepare()
  expect(Object.values(later.form).join('')).toBe('')
})
