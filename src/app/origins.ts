import { useSettingsService } from '@/app/settings/SettingsService'

export function originOf(address: string): string | undefined {
  try {
    const { origin } = new URL(address)
    return origin === 'null' ? undefined : origin
  } catch {
    return undefined
  }
}

/**
 * Is this one of the game's own hosts? Only they get the member's token. Compare whole origins:
 * "https://game.example.other.example" begins like the game's address but belongs to somebody else.
 */
export function ownHost(address: string): boolean {
  const { baseUrl, apiUrl, sslUrl } = useSettingsService()
  const origin = originOf(address)
  return origin !== undefined && [baseUrl, apiUrl, sslUrl].some((own) => originOf(own) === origin)
}
