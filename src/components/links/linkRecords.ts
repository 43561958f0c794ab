/*
 * Builds the usage event for a downloaded file, joining its name and address with the tapped
 * link's own wording.
 */
import { withoutQuery } from '@/app/masking'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { hostOf } from './addresses'

/** Describes a tapped link by its text and classes, for the usage record. */
export function linkWording(link?: HTMLElement): Record<string, string> {
  const text = link?.textContent?.trim()
  const classes = link?.className.trim()
  // Spreading `undefined` or an empty string adds no key, so a missing link or blank text leaves
  // its field out.
  return { ...(text && { link_text: text }), ...(classes && { link_classes: classes }) }
}

export function recordDownload(address: string, extension: string, link?: HTMLElement): void {
  const file = withoutQuery(address)
  useAnalyticsService().trackEvent('file_download', {
    file_extension: extension,
    file_name: file.slice(file.lastIndexOf('/') + 1).replaceAll('%20', ' '),
    link_url: file.replace(/\s/g, '%20'),
    ...linkWording(link),
    link_domain: hostOf(address),
  })
}
