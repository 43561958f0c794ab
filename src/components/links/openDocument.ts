import { logger } from '@/app/logger'
import { decoded } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { useLoaderService } from '@/components/layout/LoaderService'
import { tell } from '@/components/layout/popup'
import { recordDownload } from './linkRecords'
import { FILE_NOT_FOUND, useURLService } from './URLService'

const log = logger('openDocument')

/** Opens a PDF file in another app of the phone. If no app can show it, opens it in a web page. */
export async function openDocument(address: string, link?: HTMLElement): Promise<void> {
  const failure = await openOnPhone(address)
  if (failure === undefined) recordDownload(address, 'pdf', link)
  else if (failure === 'NO_READER' || failure === 'ERROR_FILE_ALREADY_EXISTS') openInViewer(address, link)
  else if (failure === 'NOT_FOUND') await tell(...FILE_NOT_FOUND)
  else if (failure === 'ERROR_INSUFFICIENT_SPACE') await tell('System Error', 'Not enough space on device.')
  else await tell('Download Error', 'Not available at this time.\nPlease try again later.')
}

/** Opens the file in another app. Returns an error code, or `undefined` if it has worked. */
async function openOnPhone(address: string): Promise<string | undefined> {
  const { documents } = bridge()
  if (!documents) return 'NO_READER'
  const loader = useLoaderService()
  loader.show()
  try {
    const readable = await documents.canOpen(address).catch((reason) => {
      log.warn('Cannot ask for a reader:', reason)
      return false
    })
    if (!readable) return 'NO_READER'
    await documents.open(address.replace(/\s/g, '%20'))
    return undefined
  } catch (reason) {
    log.warn('Cannot open the document:', reason)
    // The text of an error is, for example, "Download failed: #404 NOT_FOUND". Take the code at its end.
    const message = String((reason as Error | undefined)?.message ?? '')
    return /: #\d* (\w+)$/.exec(message)?.[1] ?? (message || 'ERROR_UNKNOWN')
  } finally {
    loader.hide()
  }
}

function openInViewer(address: string, link?: HTMLElement): void {
  const { viewerUrl, source } = useSettingsService()
  // The address may already contain codes such as "%20". Decode them first, or they would be encoded twice.
  void useURLService().open(viewerUrl + encodeURIComponent(decoded(address)), {
    within: 'app',
    zoom: undefined,
    toolbar: source !== 'iOS',
    record: false,
    notFound: FILE_NOT_FOUND,
  })
  recordDownload(address, address.slice(address.lastIndexOf('.') + 1), link)
}
