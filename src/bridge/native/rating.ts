import { AppReview } from '@capawesome/capacitor-app-review'
import type { RatingFacility } from '@/bridge/types'

export const rating: RatingFacility = { ask: () => AppReview.requestReview() }
