import { logger } from '@/app/logger'
import { count } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { ask } from '@/components/layout/popup'
import { useURLService } from '@/components/links/URLService'
import { useLoginService } from '@/components/login/LoginService'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'

const log = logger('RateAppService')

/** The page for reviews in each store. False if the app isn't sold there. */
export function reviewPages(): Record<string, string | false> {
  const { iosId, amazonId, playId, samsungId } = useSettingsService()
  return {
    iOS: !!iosId && `https://apps.apple.com/us/app/apple-store/id${iosId}?mt=8&uo=4&action=write-review`,
    Google: !!playId && `market://details?id=${playId}`,
    Amazon: !!amazonId && `amzn://apps/android?asin=${amazonId}`,
    Samsung: !!samsungId && `samsungapps://AppRating/${samsungId}`,
  }
}

/** Reads and removes the count that earlier versions of the app have stored. */
export function earlierCount(): number {
  try {
    const { countdown } = JSON.parse(localStorage.getItem('counter') ?? '{}')
    localStorage.removeItem('counter')
    return count(countdown)
  } catch {
    return 0
  }
}

/** Resolves with the member's answer. Undefined if they close the question, and where the system asks. */
export async function askForRating(page: string | false | undefined): Promise<string | undefined> {
  const { appname, source } = useSettingsService()
  const analytics = useAnalyticsService()
  const { rating } = bridge()
  if (rating) {
    // Apple accepts only its own question. It decides whether to show it, and reports no answer.
    await rating.ask().catch((reason) => log.warn('[RATE]', reason))
    return undefined
  }
  analytics.trackView(`Rate ${appname}`)
  const answer = await ask<'never' | 'later' | 'rate'>({
    title: `Rate ${appname}`,
    text: "Enjoying the app? Help us out and rate us on the app store. We'd love your support!",
    choices: { never: 'No Thanks', later: 'Remind Me Later', rate: 'Rate It Now' },
    preferred: 'rate',
    until: [],
  })
  if (answer !== 'rate') return answer
  // Without a store, the contact screen opens instead, so that staff can test the question.
  void useURLService().open(page || `#/${useLoginService().isLoggedIn() ? 'member' : 'auth'}/contact`)
  analytics.trackEvent('app_rate', { method: source })
  return answer
}
