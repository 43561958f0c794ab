/** A number to read, without decimals: "1,204". */
export const whole = (number: number): string => Math.round(number).toLocaleString('en-US')
