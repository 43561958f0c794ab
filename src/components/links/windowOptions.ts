import { useSettingsService } from '@/app/settings/SettingsService'
import { useLayoutService } from '@/components/layout/LayoutService'

type Switch = 'location' | 'toolbar' | 'menubar' | 'resizable' | 'status' | 'zoom' | 'titlebar' | 'scrollbars'

/** Options for a window inside the app. Missing ones get the app's usual value. */
export interface WindowOptions extends Partial<
  Record<Switch | 'enableViewportScale' | 'usewkwebview', boolean>
> {
  /** True to load the page in the background. `show` makes it visible. */
  hidden?: boolean
  toolbarposition?: 'top' | 'bottom'
  top?: number
}

/** Turns the options into the text that the native window expects, such as "location=no,toolbar=yes". */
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
