import { useSettingsService } from '@/app/settings/SettingsService'
import { $flash } from '@/components/flash'
import { ask } from '@/components/layout/popup'
import { useRedirectService } from '@/components/layout/RedirectService'
import { reachNetwork } from '@/components/links/reachNetwork'
import { useLoginService } from '@/components/login/LoginService'
import { makeRoom, testStorage } from '@/components/splash/checkStorage'

/** Tells the member that only cached data can be shown. */
export function flashOffline(): void {
  const hasTeams = useLoginService().getMember()?.teams?.length
  $flash.untilOnline(
    hasTeams ? 'Network failure. Showing cached data.' : 'Network error. Check internet connection.',
  )
}

/**
 * Checks the connection and the device's storage. Resolves true when the member's services may start, and false when
 * the member must sign in first.
 */
export async function checkDevice(): Promise<boolean> {
  const settings = useSettingsService()
  for (;;) {
    if (!settings.online) {
      const reached = await reachNetwork()
      $flash()
      if (!reached && !settings.isOnline()) {
        if (reached === false) flashOffline()
        return true
      }
    }
    const storage = await testStorage()
    if (storage === 'works') return true
    if (storage === 'full') {
      if (!(await makeRoom())) return true
      const login = useLoginService()
      login.save()
      if (!login.isLoggedIn()) {
        useRedirectService().go('/auth/login')
        return false
      }
    } else if (!(await askToTryAgain())) return true
  }
}

async function askToTryAgain(): Promise<boolean> {
  const answer = await ask({
    title: 'Storage Error',
    text: `Please make sure you have enabled Local Storage for this application and try again.${storageHint()}`,
    choices: { ignore: 'Ignore', again: 'Try Again' },
    alarm: true,
  })
  return answer === 'again'
}

/** Where to switch the storage on, for this device. */
function storageHint(): string {
  const { source, appname } = useSettingsService()
  const steps = (count: string, ...texts: string[]) =>
    `\n\nFollow these ${count} steps:\n${texts.map((text, i) => `${i + 1}. ${text}`).join('\n')}`
  if (source === 'Web') return `\n\nTo do so, please disable Private Browsing in your browser's settings.`
  if (source === 'iOS') {
    return steps(
      'four',
      'Open General under Settings',
      'Navigate to Storage & iCloud',
      'Select Documents & Data',
      `Find ${appname}`,
    )
  }
  if (['Google', 'Amazon', 'Samsung', 'Android'].includes(source)) {
    return steps('three', 'Locate Apps in Settings', `Find ${appname}`, 'Select Permissions')
  }
  return ''
}
