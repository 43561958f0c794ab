import type { Ref } from 'vue'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useGameService } from '@/components/game/GameService'
import { useURLService } from '@/components/links/URLService'
import { useLoginService } from '@/components/login/LoginService'

const log = logger('websiteVisit')

/**
 * Opens a page of the game's web site, signed in there as here, to buy what the app can't sell. Resolves
 * when the member is back: time to see what was bought. `busy` is true while nothing shows yet.
 */
export async function visitWebsite(path: string, busy?: Ref<boolean>): Promise<void> {
  const { inApp, sslUrl } = useSettingsService()
  const login = useLoginService()
  // A browser has its own sign-in, and opens a page only as the direct answer to a tap.
  // Without windows of its own the app can't sign in there first: the token in the address does.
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

/** Signs in unseen, in the window that the page will share; false when that window failed or was closed. */
async function signInThere(path: string): Promise<boolean> {
  const login = useLoginService()
  const { email } = login.getMember()!
  const { password } = await login.getAuth().catch((reason) => {
    log.warn('No sign-in for the web site:', reason)
    return {} as Record<string, unknown>
  })
  // The site asks for it then.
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
      notify(news) {
        if (news !== 'loaded') return
        resolve(true)
        cancel()
      },
    }).then(
      () => resolve(false),
      () => log.debug('Signed in to the web site.'),
    )
  })
}
