import { useSettingsService } from '@/app/settings/SettingsService'
import { useCampaignTrackingService } from './CampaignTrackingService'
import { useLocationService } from './LocationService'

/** Where a sign-in, sign-up or order comes from: the device's place, and the campaign that led to the app. */
export function requestOrigin(): { coords?: string; comments?: string } {
  const place = useSettingsService().geocode !== false && useLocationService().getGeodata()
  const campaign = useCampaignTrackingService().getData()
  return { ...(place && { coords: JSON.stringify(place) }), ...(campaign && { comments: campaign }) }
}
