import { scrollerOf } from '@/app/transitions'

/** Number of rows that stay visible above a row that is scrolled into view. */
const ABOVE = 3.5

/** Each row has its id in `data-row`. The member's own row has the class "own". */
export const rowsOf = (list: Element) => [...list.querySelectorAll<HTMLElement>('[data-row]')]
export const topOf = (element: Element) => element.getBoundingClientRect().top

export const ownRow = (list?: Element | null) => list && rowsOf(list).find(isOwn)

export const isOwn = ({ classList }: Element) => classList.contains('own')

/** Scrolls a row into view, in whatever element it scrolls. */
export function scrollToRow(row?: HTMLElement | null): void {
  const scroller = row && scrollerOf(row)
  if (scroller) scroller.scrollTop += topOf(row) - topOf(scroller) - ABOVE * row.offsetHeight
}
