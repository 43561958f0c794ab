import { expect, it } from 'vitest'
import { shell } from '../../../tests/nativeShell'
import { position } from './position'

it.each([
  ['Approximate', { location: 'prompt', coarseLocation: 'granted' }, 'granted'],
  ['Don’t allow', { location: 'denied', coarseLocation: 'denied' }, 'denied'],
  ['nothing yet', { location: 'prompt', coarseLocation: 'prompt' }, 'undecided'],
])('the member has answered "%s"', async (_, states, expected) => {
  shell.answers['Geolocation.checkPermissions'] = () => states
  expect(await position.permission()).toBe(expected)
})
