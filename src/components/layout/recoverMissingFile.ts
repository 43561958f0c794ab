import { reloadPage } from '@/app/askBeforeUnload'
import { $flash } from '@/components/flash'

/**
 * Call this when a file of the app can't be loaded. Without a connection it tells the member so. With one, the site
 * has a newer release that lacks the old files: it reloads the app at the given address.
 */
export async function recoverMissingFile(address = location.hash, stay = () => {}): Promise<void> {
  const site = await fetch(location.pathname, { cache: 'no-store' }).catch(() => undefined)
  if (site?.ok) {
    location.hash = address
    return reloadPage()
  }
  stay()
  $flash.untilOnline('Network error. Check internet connection.')
}
