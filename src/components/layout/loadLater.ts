import { defineComponent, h, onUpdated, shallowRef, type Component } from 'vue'
import { onScreen } from '@/app/screen'
import { recoverMissingFile } from './recoverMissingFile'

/**
 * Loads a window's code after its screen has appeared. The window opens with `v-model:open`:
 *
 *     const ContactWindow = loadLater(() => import('./ContactWindow.vue'))
 *
 * If the code couldn't be loaded, the next tap tries again.
 */
export function loadLater<T extends Component>(load: () => Promise<{ default: T }>): T {
  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots }) {
      const widget = shallowRef<T>()
      const close = () => (attrs['onUpdate:open'] as ((open: boolean) => void) | undefined)?.(false)

      let fetching: Promise<void> | undefined

      function fetch() {
        if (widget.value) return
        // Try twice before reloading the app: a single request may simply get lost.
        fetching ??= load()
          .catch(load)
          .then((file) => void (widget.value = file.default), missing)
          .finally(() => (fetching = undefined))
      }

      function missing() {
        if (!attrs.open) return
        close()
        void recoverMissingFile()
      }

      onScreen({
        // Load the code before the member taps.
        shown: fetch,
        // If the member leaves before the code arrives, the window must not open over the next screen.
        leaving: () => !widget.value && attrs.open && close(),
      })
      onUpdated(() => attrs.open && fetch())

      return () => widget.value && h(widget.value, attrs, slots)
    },
  }) as unknown as T
}
