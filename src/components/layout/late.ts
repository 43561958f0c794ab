import { defineComponent, h, onUpdated, shallowRef, type Component } from 'vue'
import { onScreen } from '@/app/screen'
import { $flash } from '@/components/flash'

/**
 * A window or card whose code comes after its screen's. It is opened with `v-model:open`:
 *
 *     const ContactWindow = late(() => import('./ContactWindow.vue'))
 *
 * What could not be fetched is fetched again at the next tap.
 */
export function late<T extends Component>(load: () => Promise<{ default: T }>): T {
  return defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots }) {
      const widget = shallowRef<T>()
      const letGo = () => (attrs['onUpdate:open'] as ((open: boolean) => void) | undefined)?.(false)

      let fetching: Promise<void> | undefined

      function fetch() {
        if (widget.value) return
        // A single file that got lost on the way is no reason to begin anew.
        fetching ??= load()
          .catch(load)
          .then((file) => void (widget.value = file.default), missing)
          .finally(() => (fetching = undefined))
      }

      function missing() {
        if (!attrs.open) return
        letGo()
        void answerMissing()
      }

      onScreen({
        // Ahead of the tap.
        shown: fetch,
        // What comes when the member has gone on must not open over another screen.
        leaving: () => !widget.value && attrs.open && letGo(),
      })
      onUpdated(() => attrs.open && fetch())

      return () => widget.value && h(widget.value, attrs, slots)
    },
  }) as unknown as T
}

/**
 * A file of the app did not come. Without a connection the member hears that. With one the site has a newer release
 * without the old files: the page begins anew, at the given address.
 */
export async function answerMissing(address = location.hash, stay = () => {}): Promise<void> {
  const site = await fetch(location.pathname, { cache: 'no-store' }).catch(() => undefined)
  if (site?.ok) {
    location.hash = address
    return location.reload()
  }
  stay()
  $flash.error('Network error. Check internet connection.')
}
