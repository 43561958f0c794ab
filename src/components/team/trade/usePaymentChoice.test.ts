/*
 * Checks how the suggested means of payment follows a change of situation: a row taps a means with
 * two trades pending and two prepaid, then alters the situation and reads the computed choice.
 */
import { expect, it } from 'vitest'
import { ref } from 'vue'
import type { Choice } from '@/components/payment/types'
import { usePaymentChoice } from './usePaymentChoice'

const two = { pending: 2, isFree: false, prepaid: 2, certificates: 1 }

it.each<[string, Partial<typeof two>, Choice['means'], Choice['means']]>([
  ['prepaid trades', {}, undefined, 'prepaid'],
  ['nothing if trades are free', { isFree: true }, 'tradecert', 'free'],
  ['a certificate if too few trades are prepaid', { prepaid: 1 }, 'prepaid', 'tradecert'],
  ['no certificate that isn’t there', { prepaid: 1, certificates: 0 }, undefined, undefined],
  ['the certificate that they have chosen', {}, 'tradecert', 'tradecert'],
  ['prepaid trades after the last certificate was used', { certificates: 0 }, 'tradecert', 'prepaid'],
])('suggests to a member who comes back: %s', (_, changes, before, after) => {
  const situation = ref(two)
  const { choice, choose } = usePaymentChoice(ref(), () => situation.value)
  // The tap stores the situation of that moment, so it must precede the change: only then does
  // newly free trading override a tapped certificate.
  choose(before)
  situation.value = { ...two, ...changes }
  expect(choice.value.means).toBe(after)
})
