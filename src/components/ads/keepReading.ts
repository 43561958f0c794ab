/** A change above the part of a screen that is seen moves nothing in it. */
export async function keepReading(
  element: HTMLElement | null,
  change: () => Promise<unknown>,
): Promise<void> {
  // What else has changed is in its place first.
  for (const _ of [1, 2]) await new Promise(requestAnimationFrame)
  const scroller = element?.closest('ion-content')?.shadowRoot?.querySelector<HTMLElement>('.inner-scroll')
  const bottom = () => element!.getBoundingClientRect().bottom
  if (!scroller || bottom() > scroller.getBoundingClientRect().top) return void (await change())
  const before = bottom()
  // Some browsers do it by themselves, iPhones don't.
  scroller.style.overflowAnchor = 'none'
  await change()
  scroller.scrollTop += bottom() - before
  requestAnimationFrame(() => (scroller.style.overflowAnchor = ''))
}
