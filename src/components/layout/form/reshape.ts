/** Puts what was typed into its shape; the text cursor stays behind the same letter or digit. */
export function reshape(input: HTMLInputElement, shape: (text: string) => string): void {
  const before = signsIn(input.value.slice(0, input.selectionStart ?? undefined))
  const shaped = shape(input.value)
  if (shaped === input.value) return
  input.value = shaped
  let cursor = 0
  while (cursor < shaped.length && signsIn(shaped.slice(0, cursor)) < before) cursor++
  if (document.activeElement === input) input.setSelectionRange(cursor, cursor)
}

const signsIn = (text: string) => text.replace(/\W/g, '').length
