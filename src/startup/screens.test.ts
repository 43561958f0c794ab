/*
 * Looks up the template of each route, except the splash, among the member or visitor screens, so
 * a renamed or excluded component fails here.
 */
import { expect, it } from 'vitest'
import { table } from '@/app/routes'
import { screens as memberScreens } from './memberScreens'
import { screens as visitorScreens } from './visitorScreens'

it('has a screen for every address', () => {
  const missing = table.filter(([state, , template]) => {
    const screens = state.startsWith('member') ? memberScreens : visitorScreens
    return state !== 'splash' && !screens[`../components/${template}.vue`]
  })
  expect(missing).toEqual([])
})
