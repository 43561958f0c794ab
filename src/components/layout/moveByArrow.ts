const steps: Partial<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/**
 * For `@keydown` of a radio button: arrow keys lead to the others of its `radiogroup`. They don't choose, since some
 * choices buy something or close a window.
 */
export function moveByArrow(event: KeyboardEvent): void {
  const step = steps[event.key]
  const radio = event.currentTarget as HTMLElement
  const group = radio.closest('[role=radiogroup]')
  if (!step || !group) return
  // Arrow keys would scroll the page, too.
  event.preventDefault()
  const radios = [...group.querySelectorAll<HTMLElement>('[role=radio]:not(:disabled)')]
  radios.at((radios.indexOf(radio) + step) % radios.length)!.focus()
}
