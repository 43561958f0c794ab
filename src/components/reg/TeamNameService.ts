import { defineStore } from 'pinia'
import { logger } from '@/app/logger'
import { list } from '@/app/readers'
import { exchange, isUnreachable } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { useGameService } from '@/components/game/GameService'

const log = logger('TeamNameService')

/** Suggests names for new teams, which come from the server. Each name is suggested only once. */
export const useTeamNameService = defineStore('TeamNameService', () => {
  const settings = useSettingsService()
  const cache = useCacheService()
  const store = openStore('teamnames')
  const game = () => useGameService().getDetails().id
  const key = () => `/names/${game()}`

  async function getRandomName(force = false): Promise<{ name: string }> {
    const isDue = settings.online && cache.isExpired(store, key())
    if (!force && !isDue) return draw('No team names available.')
    try {
      const url = `${settings.sslUrl}/javascript/teamnames.cgi`
      const data = { game: game(), ...(force && { _: Date.now() }) }
      const reply = await exchange({ url, data, isPublic: true })
      cache.set(store, key(), list<unknown>(reply.list as unknown[]).filter(isName))
    } catch (reason) {
      if (!isUnreachable(reason)) throw reason
      log.warn('No new team names:', reason)
      return draw((reason as Error).message)
    }
    return draw('No team names found.')
  }

  function draw(none: string): { name: string } {
    const [name, ...others] = cache.get<string[]>(store, key(), [])
    if (!name) throw new Error(none)
    cache.set(store, key(), others.length ? others : undefined)
    return { name }
  }

  return { getRandomName }
})

const isName = (text: unknown): text is string => typeof text === 'string' && !!text.trim()
