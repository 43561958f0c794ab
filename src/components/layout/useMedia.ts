import { ref, watchEffect, type Ref } from 'vue'

let textSize: Ref<number> | undefined

/** The size of the page's text in px, which is one `rem`. Members can change it while the app is open. */
function followTextSize(): Ref<number> {
  const read = () => parseFloat(getComputedStyle(document.documentElement).fontSize) || 16
  const size = ref(read())
  const sample = document.createElement('i')
  sample.style.cssText = 'position: absolute; width: 1rem'
  document.body.append(sample)
  new ResizeObserver(() => (size.value = read())).observe(sample)
  return size
}

/**
 * Whether the window matches this media query, kept up to date. Write sizes in `rem`, so that they count in lines of
 * the member's text size. Media queries of the browser can't do that: on iPhones they ignore the text size.
 */
export function useMedia(query: string): Ref<boolean> {
  const size = (textSize ??= followTextSize())
  const fits = ref(false)
  watchEffect((onCleanup) => {
    const media = matchMedia(query.replace(/([\d.]+)rem/g, (_, lines) => `${lines * size.value}px`))
    const follow = () => void (fits.value = media.matches)
    follow()
    media.addEventListener('change', follow)
    onCleanup(() => media.removeEventListener('change', follow))
  })
  return fits
}

/** There is room for a pane beside the screen. */
export const useWide = () => useMedia('(min-width: 60rem)')

/**
 * The window is too low for a bar below the title: a phone on its side with large text, or a page zoomed to 400 %.
 */
export const useLow = () => useMedia('(max-height: 20rem)')

/** There is room for the side menu beside the screens. */
export const useMenuBeside = () => useMedia('(min-width: 62rem)')
