import { useSettingsService } from '@/app/settings/SettingsService'
import { ask } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'

export function unreachableText(): string {
  // An invisible character after each hyphen keeps the phone number on one line.
  const phone = useSettingsService().supportPhoneLabel.replaceAll('-', '-\u2060')
  // People who review the app for an app store don't see the phone number.
  const way = useLoginService().isReviewer() ? '' : ` at ${phone}`
  return `The network is unreachable.\n\nIf the problem persists, please contact Qorvanta Sports${way}.`
}

/**
 * If the app is offline, asks the member to try again until it is online. Returns false if they cancel, and `undefined`
 * if another screen has opened meanwhile.
 */
export async function reachNetwork(onRetry?: () => void): Promise<boolean | undefined> {
  const settings = useSettingsService()
  while (!settings.online) {
    const answer = await ask({
      title: 'Network Error',
      text: unreachableText(),
      choices: { cancel: 'Cancel', retry: 'Retry' },
      alarm: true,
      until: ['app:online', 'screen:changed'],
    })
    if (answer === 'cancel') return false
    if (!answer && !settings.online) return undefined
    if (!settings.isOnline()) onRetry?.()
  }
  return true
}
