import { onScopeDispose, ref, type Ref } from 'vue'

/**
 * Whether the window fits this media query, now and when its size changes. Write sizes in `em`: they ask whether there is
 * room for text of the member's size.
 */
export function useMedia(query: string): Ref<boolean> {
  const media = matchMedia(query)
  const fits = ref(media.matches)
  const follow = () => void (fits.value = media.matches)
  media.addEventListener('change', follow)
  onScopeDispose(() => media.removeEventListener('change', follow))
  return fits
}

/** There is room for a pane beside the screen. */
export const useWide = () => useMedia('(min-width: 60em)')

/** A bar below the title would leave no room for the content: a phone on its side with large text, or a page at 400 %. */
export const useLow = () => useMedia('(max-height: 20em)')

/** There is room for the side menu beside the screens. */
export const useMenuBeside = () => useMedia('(min-width: 62em)')
