/*
 * Checks that `icon` trims names and, on Android, swaps "ios" only as a whole word, sparing
 * "kiosk".
 */
import { expect, it } from 'vitest'
import { installPhone } from '../../../local/phone'
import { icon } from './filters'

it('names icons in the style of the phone', () => {
  installPhone('google')
  expect([' ion-ios-star ', 'kiosk-star', ' ', null].map(icon)).toEqual([
    'ion-android-star',
    'kiosk-star',
    '',
    '',
  ])
})
