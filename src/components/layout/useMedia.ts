import { onScopeDispose, ref, type Ref } from 'vue'

/**
 * Does the window fit this media query? Follows it as the window or the device turns. Widths in `em` ask whether there is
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

/** There is room for the side menu beside the screens. */
export const useMenuBeside = () => useMedia('(min-width: 62em)')
