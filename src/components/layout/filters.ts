import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'

// No screen uses these functions so far.

export const contains = (list: readonly unknown[] | string | null | undefined, value: unknown): boolean =>
  (list as readonly unknown[] | undefined)?.includes(value) ?? false

/** Adapts an icon's name to this platform: on Android, "ios" becomes "android". */
export function icon(name: unknown): string {
  const wanted = typeof name === 'string' ? name.trim() : ''
  if (bridge().platform.name === 'android') return wanted.replace(/\bios\b/g, 'android')
  return useSettingsService().inApp ? wanted : wanted.replace(/\bios-/g, '')
}
