import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'

export const unreachable = () =>
  'The network is unreachable.\n\nIf the problem persists, please contact ' +
  `Qorvanta Sports at ${useSettingsService().supportPhoneLabel}.`

/** When offline, asks the member to try again until there is a connection. Returns false when they gave up. */
export async function reachNetwork(onRetry?: () => void): Promise<boolean> {
  const settings = useSettingsService()
  while (!settings.online) {
    const answer = await ask({
      title: 'Network Error',
      text: unreachable(),
      choices: { cancel: 'Cancel', retry: 'Retry' },
      alarm: true,
      until: 'app:online',
    })
    if (answer === 'cancel' || (!answer && !settings.online)) return false
    if (!settings.isOnline()) onRetry?.()
  }
  return true
}
