import { computed, inject, provide, ref, type InjectionKey, type Ref } from 'vue'
import { useRouter } from 'vue-router'
import { onScreen } from '@/app/screen'
import { usePlace } from '@/app/usePlace'

/**
 * The tabs of a frame. Each tab keeps its own history: a tap returns to the screen where the member left the tab. A
 * second tap opens the tab's first screen.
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
  /** The tab that the member has tapped, until its screen appears. */
  const tapped = ref<string>()

  function open(tab: string, first: string): void {
    tapped.value = tab
    void router.push(current.value === tab ? first : (last.get(tab) ?? first)).finally(() => {
      if (tapped.value === tab) tapped.value = undefined
    })
  }

  return { selected: computed(() => tapped.value ?? current.value), open }
}

/** Number of visible screens that hide the tabs. While one screen replaces another, both are visible. */
const withoutTabs: InjectionKey<Ref<number>> = Symbol('without tabs')

/** For a frame: whether its current screen hides the tabs. */
export function useHiddenTabs() {
  const screens = ref(0)
  provide(withoutTabs, screens)
  return computed(() => screens.value > 0)
}

/** For a screen that has its own bar at the bottom, or lies deeper: hides the tabs while the screen is shown. */
export function hideTabs(): void {
  const screens = inject(withoutTabs, ref(0))
  onScreen({ entering: () => screens.value++, leaving: () => screens.value-- })
}
