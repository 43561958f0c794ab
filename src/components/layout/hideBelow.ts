/**
 * Hides the screen and the windows below `top` from screen readers until the returned function is called. First give
 * `top` the focus: if an element contains the focus when it is hidden, Chromium never hides it.
 *
 * Ionic can hide the screen, too, but leaves it hidden when two windows close together.
 */
export function hideBelow(top: HTMLElement): () => void {
  const hidden = [...top.parentElement!.children].filter(
    (element) => element !== top && !element.hasAttribute('aria-hidden'),
  )
  for (const element of hidden) element.setAttribute('aria-hidden', 'true')
  return () => hidden.forEach((element) => element.removeAttribute('aria-hidden'))
}
