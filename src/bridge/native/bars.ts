import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core'
import { StatusBar, Style } from '@capacitor/status-bar'
import type { NavigationBarFacility, StatusBarFacility } from '@/bridge/types'
import { wish } from './subscription'

let overlaid = false

export const statusBar: StatusBarFacility = {
  // The plug-in names the background, we name what stands on it.
  setStyle: (content) => wish(StatusBar.setStyle({ style: content === 'light' ? Style.Dark : Style.Light })),
  setColor(color) {
    if (!overlaid) wish(StatusBar.setBackgroundColor({ color }))
  },
  setOverlay(overlay) {
    overlaid = overlay
    wish(StatusBar.setOverlaysWebView({ overlay }))
  },
}

export const navigationBar: NavigationBarFacility = {
  // The page lies behind this bar and gives it its colour; only the buttons are left to choose.
  setColor: (_color, light) =>
    wish(
      SystemBars.setStyle({
        bar: SystemBarType.NavigationBar,
        style: light ? SystemBarsStyle.Light : SystemBarsStyle.Dark,
      }),
    ),
}
