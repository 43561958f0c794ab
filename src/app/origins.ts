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
 * Is this address one of the game's own hosts? They alone get the member's token, so whole origins
 * are compared: "https://game.example.other.example" begins like an own address and isn't one.
 */
export function ownHost(address: string): boolean {
  const { baseUrl, apiUrl, sslUrl } = useSettingsService()
  const origin = originOf(address)
  return origin !== undefined && [baseUrl, apiUrl, sslUrl].some((own) => originOf(own) === origin)
}
