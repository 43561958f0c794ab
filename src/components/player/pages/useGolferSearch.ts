import { markRaw, ref, shallowRef, type Component } from 'vue'
import { logger } from '@/app/logger'
import { onScreen } from '@/app/screen'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'
import { $flash } from '@/components/flash'

const fetchWindow = () => import('./GolferSearch.vue')

/**
 * Opens the golfer search. Members open it with a button, with Ctrl+F, or with the search key of some Android phones.
 */
export function useGolferSearch() {
  const isOpen = ref(false)
  /**
   * The search window, fetched when the member first opens it. It keeps its results until the member leaves this
   * screen and comes back.
   */
  const searchWindow = shallowRef<Component>()

  async function startSearch(): Promise<void> {
    try {
      searchWindow.value ??= markRaw((await fetchWindow()).default)
      isOpen.value = true
    } catch (reason) {
      logger('GolferSearch').warn('Not fetched:', reason)
      $flash.untilOnline('Network error. Check internet connection.')
    }
  }

  function toggleSearch(): void {
    if (isOpen.value) isOpen.value = false
    else void startSearch()
  }

  function pressed(event: KeyboardEvent): void {
    const { key, ctrlKey, altKey } = event
    if (key === 'BrowserSearch' && bridge().platform.name === 'android') toggleSearch()
    else if (useSettingsService().isDesktop() && ctrlKey && !altKey && key.toLowerCase() === 'f') {
      event.preventDefault()
      void startSearch()
    }
  }

  onScreen({
    entering() {
      searchWindow.value = undefined
      document.addEventListener('keydown', pressed)
    },
    // Load the window's code in advance, so that a tap opens it at once.
    shown: () => void fetchWindow().catch(() => {}),
    leaving: () => document.removeEventListener('keydown', pressed),
  })

  return { isSearchOpen: isOpen, searchWindow, startSearch }
}
