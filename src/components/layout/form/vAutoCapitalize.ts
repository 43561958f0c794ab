import type { Directive } from 'vue'

/** Changes only the letters a to z, and never to lower case. Accented letters count as part of a word. */
export function capitalized(text: string, mode = 'words'): string {
  switch (mode.toLowerCase()) {
    case 'off':
    case 'none':
      return text
    case 'characters':
      return text.toUpperCase()
    case '':
    case 'words':
      // No lookbehind: older phones can't parse it, and would fail to load this whole file.
      return text.replace(/(^|[^\p{L}\p{M}\p{N}_])[a-z]/gu, (match) => match.toUpperCase())
    default:
      return text.replace(
        /^[a-z]|[a-z]\.\s+[a-z]/g,
        (match) => match.slice(0, -1) + match.slice(-1).toUpperCase(),
      )
  }
}

/**
 * Capitalizes text as the member types, before the model gets it: `v-auto-capitalize="'words'"` on an `ion-input` or
 * a plain input. It turns off the keyboard's own capitals and corrections, except with `'keyboard'`, which leaves
 * both to the keyboard.
 */
export const vAutoCapitalize: Directive<
  HTMLElement & { getInputElement?(): Promise<HTMLInputElement> },
  string
> = {
  async mounted(element, { value: mode }) {
    if (mode === 'keyboard') return
    const apply = (event: Event) => {
      // Changing a word that the keyboard still composes would repeat its letters. Wait for `compositionend`.
      if (!(event as InputEvent).isComposing) capitalize(event.target as HTMLInputElement, mode)
    }
    element.addEventListener('input', apply, { capture: true })
    element.addEventListener('compositionend', ({ target }) => {
      if (capitalize(target as HTMLInputElement, mode)) tellModel(target as HTMLInputElement)
    })
    const input = (await element.getInputElement?.()) ?? (element as unknown as HTMLInputElement)
    for (const [name, value] of Object.entries({
      autocapitalize: 'off',
      autocorrect: 'off',
      spellcheck: 'false',
    })) {
      input.setAttribute(name, value)
    }
    if (capitalize(input, mode)) tellModel(input)
  },
}

function capitalize(input: HTMLInputElement, mode: string): boolean {
  const text = capitalized(input.value, mode)
  if (text === input.value) return false
  const { selectionStart, selectionEnd } = input
  input.value = text
  if (document.activeElement === input) input.setSelectionRange(selectionStart, selectionEnd)
  return true
}

const tellModel = (input: HTMLInputElement) => input.dispatchEvent(new Event('input', { bubbles: true }))
