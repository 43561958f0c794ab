/**
 * Formats a number: "1,204", with decimals "1,204.50". Don't use the browser's own formatter: its first call takes
 * longer than drawing a whole screen.
 */
export function grouped(number: number, decimals = 0): string {
  // Add a tiny amount, since 12.35 is stored as slightly less and would be rounded down.
  const [front = '', ...fraction] = (number * (1 + Number.EPSILON)).toFixed(decimals).split('.')
  return [front.replace(/\B(?=(\d{3})+$)/g, ','), ...fraction].join('.')
}

/** Rounds points and counts to a whole number: "1,204". */
export const whole = (number: number): string => grouped(Math.round(number))
