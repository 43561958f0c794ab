import { defineStore } from 'pinia'
import { logger } from '@/app/logger'
import { count } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'

const log = logger('RateAppService')

/** Asks content members to rate the app in its store. */
export const useRateAppService = defineStore('RateAppService', () => {
  const settings = useSettingsService()

  const config = {
    /** Good moments, such as a saved lineup, before the member is asked. */
    usesUntilPrompt: 5,
    promptAgainForEachNewVersion: false,
    /** Where reviews are written, by store. */
    stores: undefined as Record<string, string | false> | undefined,
  }

  /** Good moments since the last answer: as many as it takes, and the question is put; -1 once it was turned down. */
  const counted = () => count(settings.get('rateapp'))
  const keep = (moments: number) => void settings.set('rateapp', moments)
  const reset = () => keep(0)

  /** Counts a good moment, and asks when it is time; `force`: now. */
  async function promptForRating(force = false): Promise<void> {
    const { name, virtual } = bridge().platform
    const isSimulator = name === 'ios' && virtual
    if (!settings.debug && (isSimulator || !settings.inApp)) return
    const { askForRating, earlierCount, reviewPages } = await import('./ratingPrompt')
    config.stores ??= reviewPages()
    if (settings.get('rateapp') === undefined) keep(earlierCount())
    const page = config.stores[settings.source]
    if (!page && !settings.debug) return log.debug('[RATE] Not supported:', settings.source)

    if (force) keep(config.usesUntilPrompt)
    else if (counted() >= 0) keep(counted() + 1)
    if (!force && counted() !== config.usesUntilPrompt) return
    const answer = await askForRating(page)
    if (answer === 'never') keep(-1)
    if (answer === 'later') reset()
  }

  return { config, promptForRating, reset }
})
