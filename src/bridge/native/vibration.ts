import { Haptics } from '@capacitor/haptics'
import type { VibrationFacility } from '@/bridge/types'
import { ignoreFailure } from './subscription'

export const vibration: VibrationFacility = {
  vibrate(pattern) {
    // The web view refuses patterns before the first tap, and iPhones always do.
    if (Array.isArray(pattern) && navigator.vibrate?.(pattern)) return
    // A length of 0 would crash the app on Android.
    ignoreFailure(Haptics.vibrate({ duration: Math.round(lengthOf(pattern)) || 400 }))
  },
}

/** The total length of all vibrations, without the pauses between them. */
const lengthOf = (pattern: number | number[]) =>
  Array.isArray(pattern) ? pattern.reduce((sum, ms, i) => (i % 2 ? sum : sum + ms), 0) : pattern
