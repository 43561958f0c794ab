import { useSettingsService } from '@/app/settings/SettingsService'
import { useCampaignTrackingService } from './CampaignTrackingService'
import { knownPlace } from './knownPlace'

/** Fields for sign-ins, sign-ups and orders: the device's position, and the ad campaign that led to the app. */
export function requestOrigin(): { coords?: string; comments?: string } {
  const place = useSettingsService().geocode !== false && knownPlace()
  const campaign = useCampaignTrackingService().getData()
  return { ...(place && { coords: JSON.stringify(place) }), ...(campaign && { comments: campaign }) }
}
