import { useSettingsService } from '@/app/settings/SettingsService'

/** Throws when nothing live is to be had for a period; 0 stands for none. */
export function checkLive(period: number): void {
  const { hasLive, paused } = useSettingsService()
  if (!period) throw new Error('Live scoring not on.')
  if (!hasLive) throw new Error('Live scoring not supported.')
  if (paused) throw new Error('App is now paused.')
}
