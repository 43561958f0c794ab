import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { isUnreachable } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { bridge } from '@/bridge'

const log = logger('LoginService')

const KEY = 'ended'

/**
 * Returns a function that ends a sign-in at the game. A token works until the game has heard of the sign-out. So it is
 * kept until then, where nobody can sign in with it, and sent again later.
 */
export function createEndSignIn(tellGame: (token: string) => Promise<unknown>) {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('ended')

  /** The tokens are in the phone's key store, if it has one. */
  async function read(): Promise<string[]> {
    const { secure } = bridge()
    return secure ? JSON.parse((await secure.get(KEY)) ?? '[]') : cache.get(store, KEY, [])
  }

  async function write(tokens: string[]): Promise<void> {
    const { secure } = bridge()
    if (!secure) cache.set(store, KEY, tokens.length ? tokens : null)
    else await (tokens.length ? secure.set(KEY, JSON.stringify(tokens)) : secure.remove(KEY))
  }

  async function end(token: string, kept?: Promise<void>): Promise<void> {
    if (!settings.online) return
    try {
      await tellGame(token)
    } catch (reason) {
      log.info('[AUTH] Sign-out not confirmed:', reason)
      if (isUnreachable(reason)) return
    }
    await kept
    await write((await read()).filter((one) => one !== token))
  }

  async function endAll(): Promise<void> {
    for (const token of await read()) await end(token)
  }

  const warn = (reason: unknown) => log.warn('[AUTH] Ended sign-ins not accessible:', reason)
  for (const event of ['app:started', 'app:online', 'app:active'] as const) {
    listen(event, () => void endAll().catch(warn))
  }

  return (token: string): void => {
    // Some phones' key stores don't answer. So tell the game at once.
    const kept = read().then((tokens) => write([...tokens, token]))
    end(token, kept.catch(warn)).catch(warn)
  }
}
