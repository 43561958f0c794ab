import { defineStore } from 'pinia'
import { logger } from '@/app/logger'
import { count } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'

const log = logger('RateAppService')

/** Asks members to rate the app, after several good moments such as a saved lineup. */
export const useRateAppService = defineStore('RateAppService', () => {
  const settings = useSettingsService()

  const config = {
    /** The app asks for a rating after this many good moments. */
    usesUntilPrompt: 5,
    promptAgainForEachNewVersion: false,
    /** The page for reviews in each store. */
    stores: undefined as Record<string, string | false> | undefined,
  }

  /** The number of good moments since the last answer. -1 after "No Thanks": never ask again. */
  const moments = () => count(settings.get('rateapp'))
  const setMoments = (moments: number) => void settings.set('rateapp', moments)
  const reset = () => setMoments(0)

  /** Counts a good moment, and asks if there were enough. `force` asks at once. */
  async function promptForRating(force = false): Promise<void> {
    const { name, virtual } = bridge().platform
    const isSimulator = name === 'ios' && virtual
    if (!settings.debug && (isSimulator || !settings.inApp)) return
    const { askForRating, earlierCount, reviewPages } = await import('./ratingPrompt')
    config.stores ??= reviewPages()
    if (settings.get('rateapp') === undefined) setMoments(earlierCount())
    const page = config.stores[settings.source]
    if (!page && !settings.debug) return log.debug('[RATE] Not supported:', settings.source)

    if (force) setMoments(config.usesUntilPrompt)
    else if (moments() >= 0) setMoments(moments() + 1)
    if (!force && moments() !== config.usesUntilPrompt) return
    const answer = await askForRating(page)
    if (answer === 'never') setMoments(-1)
    if (answer === 'later') reset()
  }

  return { config, promptForRating, reset }
})
