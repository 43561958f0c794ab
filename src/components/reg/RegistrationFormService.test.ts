import { expect, test } from 'vitest'
import { useLoginService } from '@/components/login/LoginService'
import { startGameServer } from '../../../tests/gameServer'
import { useRegistrationFormService } from './RegistrationFormService'

function begin() {
  startGameServer('picking')
  const service = useRegistrationFormService()
  return { service, form: service.getDetails() }
}

test('keeps the team but not the typed account when somebody signs in, and nothing when they sign out', () => {
  const { service, form } = begin()
  const team = { teamname: 'Birdies', roster: [{ id: 'B1' }] }
  Object.assign(form, { email: 'mary@example.com', password: 'secret12', state: 'TX', optin: true, ...team })
  useLoginService().updateMember({ id: 5001, email: 'rowan@example.com' }, true)
  expect(form).toEqual(team)
  useLoginService().logout()
  expect([form, service.isStarted]).toEqual([{}, false])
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
  expect(service.isStarted).toBe(true)
})

test('a changed password has to be checked again', () => {
  const { service, form } = begin()
  Object.assign(form, { email: 'mary@example.com', password: 'secret12' })
  service.acceptAccount()
  expect(service.isAccepted).toBe(true)
  form.password = 'secret13'
  expect(service.isAccepted).toBe(false)
})
