/**
 * A number to read, without decimals: "1,204". Grouped by hand: the first call of the browser's own
 * formatter takes longer than a whole screen.
 */
export const whole = (number: number): string => String(Math.round(number)).replace(/\B(?=(\d{3})+$)/g, ',')
