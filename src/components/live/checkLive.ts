import { useSettingsService } from '@/app/settings/SettingsService'

/** Throws when there are no live scores for a period; 0 stands for no period. */
export function checkLive(period: number): void {
  const { hasLive, paused } = useSettingsService()
  if (!period) throw new Error('Live scoring not on.')
  if (!hasLive) throw new Error('Live scoring not supported.')
  if (paused) throw new Error('App is now paused.')
}
