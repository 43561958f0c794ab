import { useSettingsService } from '@/app/settings/SettingsService'
import { useLayoutService } from '@/components/layout/LayoutService'

type Switch = 'location' | 'toolbar' | 'menubar' | 'resizable' | 'status' | 'zoom' | 'titlebar' | 'scrollbars'

/** Options of a window in the app. Missing ones get the usual value. */
export interface WindowOptions extends Partial<
  Record<Switch | 'enableViewportScale' | 'usewkwebview', boolean>
> {
  /** Load the page in the background, until `show` is called. */
  hidden?: boolean
  toolbarposition?: 'top' | 'bottom'
  top?: number
}

/** Writes the options as the native window reads them: "location=no,toolbar=yes". */
export function windowOptions(wanted: WindowOptions = {}): string {
  const { inApp, source } = useSettingsService()
  const usual: WindowOptions = {
    location: false,
    toolbar: true,
    menubar: false,
    resizable: false,
    status: false,
    zoom: false,
    titlebar: false,
    enableViewportScale: true,
    toolbarposition: 'top',
    scrollbars: inApp ? false : undefined,
    usewkwebview: source === 'iOS' ? true : undefined,
    top: useLayoutService().getMarginTop() || undefined,
  }
  return Object.entries({ ...wanted, ...usual, ...wanted })
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name}=${value === true ? 'yes' : value === false ? 'no' : value}`)
    .join(',')
}
