import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import type { NavigationBarFacility, StatusBarFacility } from '@/bridge/types'
import { ignoreFailure } from './subscription'

let overlaid = false

export const statusBar: StatusBarFacility = {
  setStyle(content) {
    // `content` is the color of the icons. The plug-ins name the background instead, so light icons are `Style.Dark`.
    const [style, systemStyle] =
      content === 'light' ? [Style.Dark, SystemBarsStyle.Dark] : [Style.Light, SystemBarsStyle.Light]
    // Tell both plug-ins: on Android each one sets its last style again when the phone turns dark or is rotated.
    ignoreFailure(StatusBar.setStyle({ style }))
    ignoreFailure(SystemBars.setStyle({ bar: SystemBarType.StatusBar, style: systemStyle }))
  },
  setColor(color) {
    if (!overlaid) ignoreFailure(StatusBar.setBackgroundColor({ color }))
  },
  setOverlay(overlay) {
    overlaid = overlay
    ignoreFailure(StatusBar.setOverlaysWebView({ overlay }))
  },
}

export const navigationBar: NavigationBarFacility = {
  // The bar is transparent, so only the color of its buttons can be set.
  setColor(_color, light) {
    const style = endsAboveBar()
      ? SystemBarsStyle.Default
      : light
        ? SystemBarsStyle.Light
        : SystemBarsStyle.Dark
    ignoreFailure(SystemBars.setStyle({ bar: SystemBarType.NavigationBar, style }))
  },
}

/**
 * Before version 140 of the web view the page ends above the bar, and the window's background shows behind it. That
 * background follows the phone's dark mode, and so does the default style.
 */
const endsAboveBar = () => Number(/Chrome\/(\d+)/.exec(navigator.userAgent)?.[1]) < 140
