/**
 * Hides the screen and the windows below `top` from screen readers until the returned function is called. Ionic can do
 * that too, but leaves the screen hidden when two windows close together.
 */
export function hideBelow(top: HTMLElement): () => void {
  const hidden = [...top.parentElement!.children].filter(
    (element) => element !== top && !element.hasAttribute('aria-hidden'),
  )
  for (const element of hidden) element.setAttribute('aria-hidden', 'true')
  return () => hidden.forEach((element) => element.removeAttribute('aria-hidden'))
}
