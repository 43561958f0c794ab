import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { usePlace } from '@/app/place'

/**
 * The tabs of a frame. Each keeps its own history: a tap returns to where the tab was left, a second
 * tap to its first screen.
 */
export function useTabs() {
  const frame = usePlace()
  const router = useRouter()
  const last = new Map<string, string>()

  const inside = (address: string) => address === frame.address || address.startsWith(`${frame.address}/`)

  const selected = computed<string | undefined>((before) => {
    const { meta, path, fullPath } = router.currentRoute.value
    if (!inside(path)) return before
    if (meta.tab) last.set(meta.tab, fullPath)
    return meta.tab
  })

  function open(tab: string, first: string) {
    void router.push(selected.value === tab ? first : (last.get(tab) ?? first))
  }

  return { selected, open }
}
