import type { Ref } from 'vue'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { useURLService } from '@/components/links/URLService'
import { useLoginService } from '@/components/login/LoginService'

const log = logger('websiteVisit')

/**
 * Opens a page of the game's web site, for purchases that the app can't offer. The member is signed in there
 * automatically. Resolves when they come back to the app. `busy` is true until the page appears.
 */
export async function visitWebsite(path: string, busy?: Ref<boolean>): Promise<void> {
  const { inApp, sslUrl } = useSettingsService()
  const login = useLoginService()
  // In a browser, a new page must open directly after the tap, so there is no time to sign in first. The address
  // contains the member's token instead.
  if (inApp && bridge().inAppBrowser && login.isLoggedIn()) {
    if (busy) busy.value = true
    const signedIn = await signInThere(path)
    if (busy) busy.value = false
    if (!signedIn) return
  }
  const token = login.getMember()?.token
  const address = sslUrl + path + (token ? `?a=${encodeURIComponent(token)}` : '')
  await useURLService().open(address, { within: 'window' })
}

/**
 * Signs the member in on the web site, in a hidden window that shares its cookies with the visible page. Returns
 * false if that failed.
 */
async function signInThere(path: string): Promise<boolean> {
  const login = useLoginService()
  // The member may have changed their e-mail address on another device.
  const { email = login.getMember()!.email, password } = await login.getAuth().catch((reason) => {
    log.warn('No sign-in for the web site:', reason)
    return {} as Record<string, unknown>
  })
  // Without the password the app can't sign the member in. The web site will ask them for it.
  if (!password) return true
  const { open, cancel } = useURLService()
  return new Promise((resolve) => {
    open(`${useSettingsService().sslUrl}/scripts/authenticate.cgi`, {
      hidden: true,
      form: {
        email: String(email),
        password: String(password),
        game: String(useGameService().getDetails().id),
        redirect: 'no',
        l: 'popup',
        r: path,
      },
      notify(event) {
        if (event !== 'loaded') return
        resolve(true)
        cancel()
      },
    }).then(
      () => resolve(false),
      () => log.debug('Signed in to the web site.'),
    )
  })
}
