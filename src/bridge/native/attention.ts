import { Haptics } from '@capacitor/haptics'
import { AppReview } from '@capawesome/capacitor-app-review'
import { Badge } from '@capawesome/capacitor-badge'
import type { BadgeFacility, RatingFacility, VibrationFacility } from '@/bridge/types'
import { wish } from './subscription'

export const badge: BadgeFacility = {
  async set(count) {
    // An iPhone would ask for the permission by itself, for the number alone: its only question wasted.
    const { display } = await Badge.checkPermissions()
    if (display === 'granted') await Badge.set({ count })
  },
}

export const rating: RatingFacility = { ask: () => AppReview.requestReview() }

export const vibration: VibrationFacility = {
  vibrate(pattern) {
    // Refused before the first tap.
    if (Array.isArray(pattern) && navigator.vibrate?.(pattern)) return
    // Android ends the app for a length of 0.
    wish(Haptics.vibrate({ duration: Math.round(lengthOf(pattern)) || 400 }))
  },
}

/** All vibrations in one: the pauses stand between them. */
const lengthOf = (pattern: number | number[]) =>
  Array.isArray(pattern) ? pattern.reduce((sum, ms, i) => (i % 2 ? sum : sum + ms), 0) : pattern
