import { computed, onScopeDispose, ref, watch, type Ref } from 'vue'
import { closeKeyboard, isKeyboardOpen } from '@/app/keyboard'
import { useGameService } from '@/components/game/GameService'
import type { Player } from '@/components/player/playerRecord'
import { useAnalyticsService } from '@/components/usage/AnalyticsService'
import { listPath, type GolferChoice } from './golferChoice'
import { useGolferPages } from './useGolferPages'
import { useGolferTaps } from './useGolferTaps'

/** A search is sent when the member hasn't typed for this many ms. */
const PAUSE = 300

/**
 * With more results than this, the keyboard hides some. The clear button then closes the keyboard before it clears
 * the text.
 */
const FEW = 4

/** Finds golfers by name while the member types. */
export function PlayerSearchCtrl(open: Ref<boolean | undefined>, choice?: GolferChoice) {
  const keyword = ref('')
  const pages = useGolferPages({ keyword: () => keyword.value, hasLocks: !!choice })
  const taps = useGolferTaps(choice, true)
  /** True while the member is typing and the search hasn't been sent yet. */
  const isTyping = ref(false)
  let pause: ReturnType<typeof setTimeout> | undefined

  function playerSearch(text: string): void {
    keyword.value = text
    isTyping.value = true
    clearTimeout(pause)
    pause = setTimeout(() => {
      isTyping.value = false
      if (keyword.value.trim()) void pages.load()
      else pages.clear()
    }, PAUSE)
  }
  onScopeDispose(() => clearTimeout(pause))

  watch(pages.version, () => {
    const term = keyword.value.trim()
    const { url, name } = useGameService().getDetails()
    const { trackView, trackEvent } = useAnalyticsService()
    const location = `${url}${listPath(choice)}?search=${encodeURIComponent(term)}`
    if (url) trackView({ location, title: `${name} Golfers` })
    trackEvent('view_search_results', { search_term: term })
  })

  const closeSearch = () => void (open.value = false)

  async function viewPlayer(golfer: Player): Promise<void> {
    await taps.open(golfer)
    // If this golfer's page is already open below the search window, no screen changes. So close the window here.
    closeSearch()
  }

  /**
   * Handles the clear button. The first tap closes the keyboard, the second clears the text, the third closes the
   * window. Returns true if it cleared the text.
   */
  function doClear(): boolean {
    if (!keyword.value) closeSearch()
    else if (isKeyboardOpen.value && pages.golfers.value.length > FEW) closeKeyboard()
    else {
      clearTimeout(pause)
      isTyping.value = false
      keyword.value = ''
      pages.clear()
      return true
    }
    return false
  }

  return {
    keyword,
    pages,
    activated: taps.activated,
    viewPlayer,
    pick: taps.pick,
    isSearching: computed(() => isTyping.value || pages.status.value === 'loading'),
    hasNone: computed(() => !!keyword.value.trim() && !isTyping.value && pages.status.value === 'ready'),
    playerSearch,
    doClear,
    closeSearch,
    doRefresh: async () => void (keyword.value.trim() && (await pages.load(true))),
  }
}
