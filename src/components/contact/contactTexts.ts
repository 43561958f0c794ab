/** Formats a phone number: "(555) 555-0100". A number with an unusual count of digits stays as it is. */
export function tel(number: string | number | null | undefined): string {
  const text = String(number ?? '')
  const digits = text.replace(/\D/g, '')
  const [, country, area, first, last] =
    (digits.length === 12 ? /^(...)(..)(...)(....)$/ : /^(.?)(...)(...)(....)$/).exec(digits) ?? []
  if (!last) return text
  return `${country && Number(country) !== 1 ? `${country} ` : ''}(${area}) ${first}-${last}`
}

/** Customer service stays on Mountain Standard Time all year. It is this many hours behind UTC. */
const SUPPORT_HOURS_BEHIND = 7

/** Converts an hour of customer service's day (0 to 23) to the device's time zone: "9 AM", "Noon". */
export function hourToMST(hour: string | number | null | undefined): string {
  const there = parseInt(String(hour ?? ''), 10)
  if (!(there >= 0 && there <= 23)) return ''
  // In time zones with a half hour, round down.
  const ahead = Math.ceil(-new Date().getTimezoneOffset() / 60 - 0.5)
  const here = (there + SUPPORT_HOURS_BEHIND + ahead + 24) % 24
  if (here === 0) return 'Midnight'
  if (here === 12) return 'Noon'
  return here < 12 ? `${here} AM` : `${here - 12} PM`
}
