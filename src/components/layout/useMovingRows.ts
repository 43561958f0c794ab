import { nextTick, watch } from 'vue'
import { scrollerOf, still } from '@/app/transitions'

/** Rows that stand above the one that a list opens on. */
const ABOVE = 3.5

const DURATION = 500

/** Each row of a list has its id in `data-row`; the member's own has the class "own". */
const rowsOf = (list: Element) => [...list.querySelectorAll<HTMLElement>('[data-row]')]
const topOf = (element: Element) => element.getBoundingClientRect().top

/** The member's own. */
export const ownRow = (list?: Element | null) => list && rowsOf(list).find(isOwn)

const isOwn = ({ classList }: Element) => classList.contains('own')

/** Scrolls the page, pane or list of a row so that it is in view. */
export function showRow(row?: HTMLElement | null): void {
  const scroller = row && scrollerOf(row)
  if (scroller) scroller.scrollTop += topOf(row) - topOf(scroller) - ABOVE * row.offsetHeight
}

/**
 * Rows that change places move there instead of jumping, and the member's own stays in view. `order` tells the ids as
 * they follow each other.
 */
export function useMovingRows(list: () => Element | null | undefined, order: () => unknown[]): void {
  const ids = () => order().map(String)
  watch(ids, (now, former) => {
    const element = list()
    if (!element?.isConnected || now.join() === former.join()) return
    // The page still shows the former order.
    const rows = rowsOf(element)
    const before = new Map(rows.map((row) => [row.dataset.row!, topOf(row)]))
    const places = (id: string) => now.indexOf(id) - former.indexOf(id)
    const own = rows.find(isOwn)
    if (own) hold(own, places(own.dataset.row!) * own.offsetHeight)
    if (still()) return
    void nextTick(() => {
      for (const row of rowsOf(element)) {
        const id = row.dataset.row!
        if (!former.includes(id)) continue
        const top = topOf(row)
        // Of a long list only a part is in the page: others come in from its edge.
        const from = before.get(id) ?? top + Math.sign(-places(id)) * element.clientHeight
        if (from !== top) slide(row, from - top)
      }
    })
  })
}

/** Scrolls along with a row that would leave the view. */
function hold(row: HTMLElement, way: number): void {
  const scroller = scrollerOf(row)
  if (!scroller) return
  const isSeen = (top: number) => top >= 0 && top + row.offsetHeight <= scroller.clientHeight
  const top = topOf(row) - topOf(scroller)
  if (isSeen(top) && !isSeen(top + way)) scroller.scrollTop += way
}

function slide(row: HTMLElement, way: number): void {
  // In a virtual list each row stands in an element with a position of its own: that one has changed places.
  const parent = row.parentElement!
  const moved = parent.style.position === 'absolute' ? parent : row
  moved.animate([{ transform: `translateY(${way}px)` }, { transform: 'none' }], {
    duration: DURATION,
    easing: 'ease-in-out',
  })
}
