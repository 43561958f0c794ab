import { grouped } from '@/app/numbers'
import { provinces, states, territories } from './states'

const places: Record<string, string> = { ...states, ...territories, ...provinces }

/** An amount in dollars as a price: "$1,234.50", "$25", "FREE" for 0, and '' for a value that isn't an amount. */
export function price(amount: unknown): string {
  const text = typeof amount === 'number' || typeof amount === 'string' ? String(amount).trim() : ''
  const value = typeof amount === 'number' ? amount : parseFloat(text.replace(/[^\d.]/g, ''))
  if (Number.isNaN(value)) return ''
  if (value === 0) return 'FREE'
  return `${text.startsWith('-') ? '-' : ''}$${grouped(Math.abs(value), 2).replace(/\.00$/, '')}`
}

/** The name of a state, territory or province. An unknown code is returned as it is. */
export function state(code: string | null | undefined): string {
  return places[code ?? ''] ?? code ?? ''
}

/** "Arizona, Nevada and Washington" */
export const listed = (names: string[], last: 'and' | 'or' = 'and'): string =>
  [names.slice(0, -1).join(', '), names.at(-1)].filter(Boolean).join(` ${last} `)

/** Writes a telephone number in groups: "201-555-0123". Numbers of an unusual length are returned as they are. */
export function phone(number: string | number | null | undefined): string {
  const text = String(number ?? '')
  const digits = text.replace(/\D/g, '')
  if (digits.length === 12) return digits.replace(/(...)(..)(...)(....)/, '$1 $2 $3-$4')
  if (digits.length === 11) return digits.replace(/(.)(...)(...)(....)/, '$1-$2-$3-$4')
  if (digits.length === 10) return digits.replace(/(...)(...)(....)/, '$1-$2-$3')
  return text
}
