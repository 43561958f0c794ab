import { nextTick, watch } from 'vue'
import { scrollerOf, reducesMotion } from '@/app/transitions'
import { isOwn, rowsOf, topOf } from './scrollToRow'

/** Milliseconds that a row needs to slide to its new place. */
const DURATION = 500

/**
 * When the order of a list changes, its rows slide to their new places instead of jumping, and the member's own row
 * stays in view. `order` returns the rows' ids in their order.
 */
export function useReorderAnimation(list: () => Element | null | undefined, order: () => unknown[]): void {
  const ids = () => order().map(String)
  watch(ids, (now, former) => {
    const element = list()
    if (!element?.isConnected || now.join() === former.join()) return
    // Vue hasn't updated the page yet, so the rows still stand in their former order.
    const rows = rowsOf(element)
    const before = new Map(rows.map((row) => [row.dataset.row!, topOf(row)]))
    const places = (id: string) => now.indexOf(id) - former.indexOf(id)
    const own = rows.find(isOwn)
    if (own) scrollAlong(own, places(own.dataset.row!) * own.offsetHeight)
    if (reducesMotion()) return
    void nextTick(() => {
      for (const row of rowsOf(element)) {
        const id = row.dataset.row!
        if (!former.includes(id)) continue
        const top = topOf(row)
        // A long list has only some of its rows in the page. A row that wasn't among them slides in from the edge.
        const from = before.get(id) ?? top + Math.sign(-places(id)) * element.clientHeight
        if (from !== top) slide(row, from - top)
      }
    })
  })
}

/** Scrolls along with the row if it would leave the view. */
function scrollAlong(row: HTMLElement, way: number): void {
  const scroller = scrollerOf(row)
  if (!scroller) return
  const isSeen = (top: number) => top >= 0 && top + row.offsetHeight <= scroller.clientHeight
  const top = topOf(row) - topOf(scroller)
  if (isSeen(top) && !isSeen(top + way)) scroller.scrollTop += way
}

function slide(row: HTMLElement, way: number): void {
  // A virtual list puts each row into an absolutely positioned element. Move that element.
  const parent = row.parentElement!
  const moved = parent.style.position === 'absolute' ? parent : row
  moved.animate([{ transform: `translateY(${way}px)` }, { transform: 'none' }], {
    duration: DURATION,
    easing: 'ease-in-out',
  })
}
