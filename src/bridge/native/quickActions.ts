import { AppShortcuts } from '@capawesome/capacitor-app-shortcuts'
import type { QuickActionFacility } from '@/bridge/types'
import { subscription } from './subscription'

/** Phones show four entries, and Android refuses longer lists. */
const MOST = 4

export function quickActionFacility(kind: 'ios' | 'android'): QuickActionFacility {
  return {
    kind,
    async set(actions) {
      const { iosIcon, androidIcon } = await import('./quickActionIcons')
      const shortcuts = actions
        .slice(0, MOST)
        .map(async ({ type, title, subtitle, icon }) =>
          kind === 'ios'
            ? { id: type, title, description: subtitle, iosIcon: iosIcon(icon) }
            : { id: type, title, androidIcon: await androidIcon(icon) },
        )
      await AppShortcuts.set({ shortcuts: await Promise.all(shortcuts) })
    },
    onPress: (listener) =>
      subscription(AppShortcuts.addListener('click', ({ shortcutId }) => listener({ type: shortcutId }))),
  }
}
