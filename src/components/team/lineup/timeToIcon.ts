import { useDateService } from '@/app/clock/DateService'

/** The marks at 3, 6, 9 and 12. Without them, a clock at a quarter to three looks like a "no entry" sign. */
const HOUR_MARKS = 'M256 128v0M384 256v0M256 384v0M128 256v0'

/**
 * Draws a clock that shows a server date in the device's time zone, rounded to five minutes. Without a date, it is an
 * ordinary clock icon.
 */
export function timeToIcon(date?: string | Date | null): string {
  const time = (date && useDateService().localize(date)) || new Date(0, 0, 1, 4, 0)
  const minutes = Math.round((time.getHours() * 60 + time.getMinutes()) / 5) * 5
  const hands = hand(minutes / 720, 60) + hand(minutes / 60, 92)
  return (
    "data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512' class='ionicon'>" +
    "<g stroke-linecap='round' class='ionicon-fill-none ionicon-stroke-width'>" +
    `<circle cx='256' cy='256' r='192'/><path d='${HOUR_MARKS}${hands}'/></g></svg>`
  )
}

/** Draws a clock hand from the center. `turns` is its direction: 0 is up, 0.25 is right. */
function hand(turns: number, length: number): string {
  const angle = turns * 2 * Math.PI
  const [x, y] = [256 + length * Math.sin(angle), 256 - length * Math.cos(angle)]
  return `M256 256L${x.toFixed(0)} ${y.toFixed(0)}`
}
