/**
 * A number to read: "1,204", with decimals "1,204.50". Written by hand: the first call of the browser's own
 * formatter takes longer than a whole screen.
 */
export function grouped(number: number, decimals = 0): string {
  // A hair more: 12.35 is held as a little less, and would lose its half.
  const [front = '', ...fraction] = (number * (1 + Number.EPSILON)).toFixed(decimals).split('.')
  return [front.replace(/\B(?=(\d{3})+$)/g, ','), ...fraction].join('.')
}

/** Points and counts. */
export const whole = (number: number): string => grouped(Math.round(number))
