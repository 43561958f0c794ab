import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'

export function unreachableText(): string {
  // An invisible sign after each hyphen keeps the number on one line.
  const phone = useSettingsService().supportPhoneLabel.replaceAll('-', '-\u2060')
  // App stores' reviewers don't see the number.
  const way = useLoginService().isReviewer() ? '' : ` at ${phone}`
  return `The network is unreachable.\n\nIf the problem persists, please contact Qorvanta Sports${way}.`
}

/** When offline, asks the member to try again until there is a connection. Returns false when they gave up. */
export async function reachNetwork(onRetry?: () => void): Promise<boolean> {
  const settings = useSettingsService()
  while (!settings.online) {
    const answer = await ask({
      title: 'Network Error',
      text: unreachableText(),
      choices: { cancel: 'Cancel', retry: 'Retry' },
      alarm: true,
      until: 'app:online',
    })
    if (answer === 'cancel' || (!answer && !settings.online)) return false
    if (!settings.isOnline()) onRetry?.()
  }
  return true
}
