import { useDateService } from '@/app/clock/DateService'

/** A clock whose hands show a server date's time on the device's clock, to five minutes; a plain one without. */
export function timeToIcon(date?: string | Date | null): string {
  const time = (date && useDateService().localize(date)) || new Date(0, 0, 1, 4, 0)
  const minutes = Math.round((time.getHours() * 60 + time.getMinutes()) / 5) * 5
  const hands = hand(minutes / 720, 76) + hand(minutes / 60, 118)
  return (
    "data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512' class='ionicon'>" +
    "<g stroke-linecap='round' class='ionicon-fill-none ionicon-stroke-width'>" +
    `<circle cx='256' cy='256' r='192'/><path d='${hands}'/></g></svg>`
  )
}

/** From the middle of the dial; turns are counted from the top. */
function hand(turns: number, length: number): string {
  const angle = turns * 2 * Math.PI
  const [x, y] = [256 + length * Math.sin(angle), 256 - length * Math.cos(angle)]
  return `M256 256L${x.toFixed(0)} ${y.toFixed(0)}`
}
