import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'

export const contains = (list: readonly unknown[] | string | null | undefined, value: unknown): boolean =>
  (list as readonly unknown[] | undefined)?.includes(value) ?? false

/** An icon's name as this platform knows it: "ios" stands for the phone's own style. */
export function icon(name: unknown): string {
  const wanted = typeof name === 'string' ? name.trim() : ''
  if (bridge().platform.name === 'android') return wanted.replace(/\bios\b/g, 'android')
  return useSettingsService().inApp ? wanted : wanted.replace(/\bios-/g, '')
}
