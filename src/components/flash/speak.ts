/**
 * Screen readers read what changes in this region. There is one for all texts: a region that enters the page together
 * with its text is often missed.
 */
const region = document.createElement('div')
region.className = 'unseen'
region.setAttribute('role', 'status')
document.body.append(region)

/** Milliseconds that a screen reader needs to notice that the region was emptied or moved. */
const PAUSE = 100
/** Milliseconds until the text is removed. Otherwise a member who reads on would find it at the end of the page. */
const KEPT_FOR = 5000

const texts = new Set<string>()
let timer: ReturnType<typeof setTimeout> | undefined

/**
 * Has a screen reader say a text without moving the focus. Texts of the same moment are said one after the other. An
 * empty text removes the last one.
 */
export function speak(text: string): void {
  region.textContent = ''
  topWindow().append(region)
  if (text) texts.add(text.trim())
  clearTimeout(timer)
  timer = setTimeout(say, PAUSE)
}

function say(): void {
  // The region may have been inside a window that has closed meanwhile.
  if (!region.isConnected) document.body.append(region)
  region.textContent = [...texts].join('\n')
  texts.clear()
  timer = setTimeout(() => (region.textContent = ''), KEPT_FOR)
}

/** Finds the window or question on top. While one is open, a screen reader ignores everything outside it. */
function topWindow(): HTMLElement {
  const windows = document.querySelectorAll<HTMLElement>('ion-modal, ion-alert, dialog[open]')
  // A window that is closing no longer takes taps: Ionic turns off its pointer events.
  return [...windows].filter(({ style }) => style.pointerEvents !== 'none').at(-1) ?? document.body
}
