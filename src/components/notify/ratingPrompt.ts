import { logger } from '@/app/logger'
import { count } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { ask } from '@/components/layout/popup'
import { useURLService } from '@/components/links/URLService'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

const log = logger('RateAppService')

/** Where each store takes reviews; false where the app has no place. */
export function reviewPages(): Record<string, string | false> {
  const { iosId, amazonId, playId, samsungId } = useSettingsService()
  return {
    iOS: !!iosId && `https://apps.apple.com/us/app/apple-store/id${iosId}?mt=8&uo=4&action=write-review`,
    Google: !!playId && `market://details?id=${playId}`,
    Amazon: !!amazonId && `amzn://apps/android?asin=${amazonId}`,
    Samsung: !!samsungId && `samsungapps://AppRating/${samsungId}`,
  }
}

/** Earlier versions of the app kept their count beside the settings. */
export function earlierCount(): number {
  try {
    const { countdown } = JSON.parse(localStorage.getItem('counter') ?? '{}')
    localStorage.removeItem('counter')
    return count(countdown)
  } catch {
    return 0
  }
}

/** "never" and "later" are for the caller to note. Who agrees, or closes the question, isn't asked again. */
export async function askForRating(page: string | false | undefined): Promise<string | undefined> {
  const { appname, source } = useSettingsService()
  const analytics = useAnalyticsService()
  const { rating } = bridge()
  if (rating) {
    // Apple refuses apps that ask in their own words. Its card comes when Apple thinks fit, and tells nothing.
    await rating.ask().catch((reason) => log.warn('[RATE]', reason))
    return undefined
  }
  analytics.trackView(`Rate ${appname}`)
  const answer = await ask<'never' | 'later' | 'rate'>({
    title: `Rate ${appname}`,
    text: "Enjoying the app? Help us out and rate us on the app store. We'd love your support!",
    choices: { never: 'No Thanks', later: 'Remind Me Later', rate: 'Rate It Now' },
  })
  if (answer !== 'rate') return answer
  // Staff try the question where there is no store.
  void useURLService().open(page || `#/${useLoginService().isLoggedIn() ? 'member' : 'auth'}/contact`)
  analytics.trackEvent('app_rate', { method: source })
  return answer
}
