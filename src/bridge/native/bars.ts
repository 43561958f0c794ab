import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import type { NavigationBarFacility, StatusBarFacility } from '@/bridge/types'
import { wish } from './subscription'

let overlaid = false

export const statusBar: StatusBarFacility = {
  setStyle(content) {
    // The plug-ins name the background, we name the signs on it.
    const [style, systemStyle] =
      content === 'light' ? [Style.Dark, SystemBarsStyle.Dark] : [Style.Light, SystemBarsStyle.Light]
    // Each remembers its own style and sets it again whenever an Android phone turns dark or is rotated: tell both.
    wish(StatusBar.setStyle({ style }))
    wish(SystemBars.setStyle({ bar: SystemBarType.StatusBar, style: systemStyle }))
  },
  setColor(color) {
    if (!overlaid) wish(StatusBar.setBackgroundColor({ color }))
  },
  setOverlay(overlay) {
    overlaid = overlay
    wish(StatusBar.setOverlaysWebView({ overlay }))
  },
}

export const navigationBar: NavigationBarFacility = {
  // The bar is transparent and shows the page behind it, so only its buttons have a colour to set.
  setColor(_color, light) {
    const style = endsAboveBar()
      ? SystemBarsStyle.Default
      : light
        ? SystemBarsStyle.Light
        : SystemBarsStyle.Dark
    wish(SystemBars.setStyle({ bar: SystemBarType.NavigationBar, style }))
  },
}

/**
 * Before web view 140 the page ends above the bar, which then shows the window's background. That one follows the
 * phone's dark mode, as the default style does.
 */
const endsAboveBar = () => Number(/Chrome\/(\d+)/.exec(navigator.userAgent)?.[1]) < 140
