import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'
import { own } from '@/components/markup/ownText'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { promptCount, setPromptCount } from './promptCount'
import type { PushState } from './pushState'

const log = logger('PushNotifyService')

/** Ask at the first occasion, then at every fifth. */
const OCCASIONS = 5

const QUESTION = 'Would you like to receive notifications, such as messages from other teams in your league?'

/**
 * Asks whether the member wants notifications, before the system does: its question can be refused only once.
 * Resolves when the member agrees or has agreed before, and rejects with a reason otherwise.
 */
export async function askForNotifications(state: PushState): Promise<void> {
  const settings = useSettingsService()
  const isWanted = settings.get('notification.enabled')
  const asked = promptCount()
  if (isWanted !== undefined || asked < 0) {
    if (isWanted || (isWanted === undefined && state.enabled)) return
    throw new Error('Push notifications disabled.')
  }
  state.status = 'prompt'
  setPromptCount(asked + 1)
  if (asked % OCCASIONS) throw new Error('Try again later.')

  const answer = await question(settings.source === 'iOS')
  if (answer === 'later') throw new Error('Try again later.')
  setPromptCount(-1)
  state.enabled = answer === 'enable'
  settings.set('notification.enabled', state.enabled)
  if (!state.enabled) throw new Error('Not approved.')
}

function question(onIOS: boolean) {
  useAnalyticsService().trackView('League Messages')
  log.debug('[PUSH] Prompting...')
  return ask<'later' | 'enable'>({
    title: 'Notifications',
    text: onIOS ? own`${QUESTION}<br><br>If so, tap <b>Next</b> and then <b>OK</b> when prompted.` : QUESTION,
    choices: { later: 'Not now', enable: onIOS ? 'Next' : 'Enable' },
    until: [],
  })
}
