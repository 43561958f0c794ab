import { onScopeDispose, ref, type Ref } from 'vue'

/**
 * Whether the window matches this media query, kept up to date. Write sizes in `em`, so that they count in lines of
 * the member's text size.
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

/**
 * The window is too low for a bar below the title: a phone on its side with large text, or a page zoomed to 400 %.
 */
export const useLow = () => useMedia('(max-height: 20em)')

/** There is room for the side menu beside the screens. */
export const useMenuBeside = () => useMedia('(min-width: 62em)')
