import { computed, inject, provide, ref, type InjectionKey, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'

/**
 * The tabs of a frame. Each keeps its own history: a tap returns to where the tab was left, a second
 * tap to its first screen.
 */
export function useTabs() {
  const frame = usePlace()
  const router = useRouter()
  const last = new Map<string, string>()

  const inside = (address: string) => address === frame.address || address.startsWith(`${frame.address}/`)

  const current = computed<string | undefined>((before) => {
    const { meta, path, fullPath } = router.currentRoute.value
    if (!inside(path)) return before
    if (meta.tab) last.set(meta.tab, fullPath)
    return meta.tab
  })
  /** Tapped, until its screen stands. */
  const tapped = ref<string>()

  function open(tab: string, first: string): void {
    tapped.value = tab
    void router.push(current.value === tab ? first : (last.get(tab) ?? first)).finally(() => {
      if (tapped.value === tab) tapped.value = undefined
    })
  }

  return { selected: computed(() => tapped.value ?? current.value), open }
}

/** How many screens in view do without the tabs: during a movement there are two. */
const withoutTabs: InjectionKey<Ref<number>> = Symbol('without tabs')

/** For the frame: whether its screen hides the tabs. */
export function useHiddenTabs() {
  const screens = ref(0)
  provide(withoutTabs, screens)
  return computed(() => screens.value > 0)
}

/** For a screen that lies deeper or has a bar of its own at the bottom: the tabs go while it is seen. */
export function hideTabs(): void {
  const screens = inject(withoutTabs, ref(0))
  onScreen({ entering: () => screens.value++, leaving: () => screens.value-- })
}
