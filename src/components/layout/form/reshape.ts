/** Reformats the text of an input. The cursor stays before the same letter or digit. */
export function reshape(input: HTMLInputElement, shape: (text: string) => string): void {
  const { value, selectionStart } = input
  const shaped = shape(value)
  if (shaped === value) return
  const following = signsIn(value.slice(selectionStart ?? value.length))
  input.value = shaped
  let cursor = shaped.length
  while (cursor > 0 && signsIn(shaped.slice(cursor)) < following) cursor--
  if (document.activeElement === input) input.setSelectionRange(cursor, cursor)
}

const signsIn = (text: string) => text.replace(/\W/g, '').length
