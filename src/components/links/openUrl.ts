import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useRedirectService } from '@/components/layout/RedirectService'
import { useLoginService } from '@/components/login/LoginService'
import { isWebAddress, screenOf } from './addresses'
import { linkWording, recordDownload } from './linkRecords'
import { reachNetwork } from './reachNetwork'
import { FILE_NOT_FOUND, useURLService } from './URLService'

/** Opens a link from a text that the app has loaded, such as news, a message or an announcement. */
export async function openUrl(link: string, element?: HTMLElement): Promise<void> {
  const settings = useSettingsService()
  const address = absolute(clean(link))
  if (address === `mailto:${settings.supportEmail}`) {
    useRedirectService().go(useLoginService().isLoggedIn() ? '/member/contact' : '/auth/contact')
  } else if (isWebAddress(address) && /\.pdf$/i.test(address) && !screenOf(address)) {
    if (!(await reachNetwork())) return
    if (settings.started && bridge().platform.name === 'android') {
      const { openDocument } = await import('./openDocument')
      await openDocument(address, element)
    } else if (bridge().systemBrowser?.openOutside(address)) recordDownload(address, 'pdf', element)
  } else {
    void useURLService().open(address, { record: linkWording(element), notFound: FILE_NOT_FOUND })
  }
}

/** Removes style rules such as " color: red" from the end of a link. Editors sometimes paste them with it. */
const clean = (link: string) => link.trim().replace(/\s[\w-]+:.*$/s, '')

/** Completes a link without a host: it leads to the game's web site. */
function absolute(link: string): string {
  if (!link || /^\w+:|#\/\w/.test(link)) return link
  return `${useSettingsService().baseUrl}${link.startsWith('/') ? '' : '/'}${link}`
}
