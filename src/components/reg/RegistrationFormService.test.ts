import { expect, test } from 'vitest'
import { useLoginService } from '@/components/login/LoginService'
import type { Member } from '@/components/login/memberRecord'
import { startGameServer } from '../../../tests/gameServer'
import { useRegistrationFormService } from './RegistrationFormService'

const member = {
  id: 5001,
  firstname: 'Rowan',
  lastname: 'Pike',
  email: 'rowan@example.com',
  hint: 'Pet?',
  answer: 'Pebbles',
  address: {
    address: '12 Heron Lane',
    city: 'Marrowby',
    state: 'TX',
    postalcode: '75001',
    homephone: '+1 (555) 010-0123',
  },
  messages: { qor: 'N' },
} as unknown as Member

function begin() {
  startGameServer('picking')
  const service = useRegistrationFormService()
  return { service, form: service.getDetails() }
}

test('the form gets the member’s data, but keeps what was typed', () => {
  const { service, form } = begin()
  Object.assign(form, { firstname: 'Ro', lastname: 'Pike', email: 'Rowan@example.com', postalcode: '99999' })
  service.autofill(member)
  expect(form).toMatchObject({
    fullname: 'Ro Pike',
    passhintanswer: 'Pebbles',
    // The zip code in the form was "99999". The account's replaces it, because a zip code must match the street.
    postalcode: '75001',
    homephone: '(555) 010-0123',
    optin: false,
  })
})

test('the security answer of an existing account replaces the typed one', () => {
  const { service, form } = begin()
  Object.assign(form, { passhintquestion: 'School?', passhintanswer: 'Hilltop' })
  service.takeAccount(member)
  expect(form).toMatchObject({ passhintquestion: 'Pet?', passhintanswer: 'Pebbles' })
})

test('a typed street keeps the zip code that was typed with it', () => {
  const { service, form } = begin()
  Object.assign(form, { address: '1 New Road', postalcode: '98101' })
  service.autofill(member)
  expect(form).toMatchObject({ address: '1 New Road', postalcode: '98101', state: 'TX' })
})

test('keeps the team but not the account when another person signs in', () => {
  const { service, form } = begin()
  const roster = [{ id: 'B1' }]
  Object.assign(form, { email: 'mary@example.com', password: 'secret12', teamname: 'Birdies', roster })
  service.autofill(member)
  expect(form).toMatchObject({ email: 'rowan@example.com', teamname: 'Birdies', roster })
  expect(form.password).toBeUndefined()
})

test('a corrected zip code replaces the city and state of the previous one', () => {
  const { service, form } = begin()
  service.fillCityAndState({ city: 'Cactus Hollow', state: 'AZ' })
  service.fillCityAndState({ city: 'Marrowby', state: 'TX' })
  expect(form).toMatchObject({ city: 'Marrowby', state: 'TX' })
  form.state = 'ON'
  service.fillCityAndState({})
  expect(form).toEqual({ state: 'ON' })
})

test('a golfer gets a place, found by its id or by the golfer who is there now', () => {
  const { service, form } = begin()
  const [alden, cole] = [
    { id: 33010, name: 'Marsh, Alden' },
    { id: 33011, name: 'Lintonby, Cole' },
  ]
  expect(service.setPlayer('B1', alden)).toBe(false)
  form.roster = [{ id: 'B1' }, { id: 'B2' }]
  service.setPlayer('B2', alden)
  expect(service.setPlayer('33010', cole)).toBe(true)
  expect(form.roster).toEqual([{ id: 'B1' }, { id: 'B2', player: cole }])
  expect(service.hasTeam).toBe(true)
})

test('a changed password has to be checked again', () => {
  const { service, form } = begin()
  Object.assign(form, { email: 'mary@example.com', password: 'secret12' })
  service.acceptAccount()
  expect(service.isAccepted).toBe(true)
  form.password = 'secret13'
  expect(service.isAccepted).toBe(false)
})

test('forgets everything that was typed when the member signs out', () => {
  const { service, form } = begin()
  service.autofill(member)
  form.teamname = 'Birdies'
  useLoginService().logout()
  expect(form).toEqual({})
})
