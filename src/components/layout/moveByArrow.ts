const steps: Partial<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/**
 * Moves the focus between the radio buttons of a `radiogroup` with the arrow keys. Use it for `@keydown` of each
 * radio button. It doesn't choose them, since some choices buy something or close a window.
 */
export function moveByArrow(event: KeyboardEvent): void {
  const step = steps[event.key]
  const radio = event.currentTarget as HTMLElement
  const group = radio.closest('[role=radiogroup]')
  if (!step || !group) return
  // Otherwise the arrow key would also scroll the page.
  event.preventDefault()
  const radios = [...group.querySelectorAll<HTMLElement>('[role=radio]:not(:disabled)')]
  radios.at((radios.indexOf(radio) + step) % radios.length)!.focus()
}
