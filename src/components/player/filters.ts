import { useSettingsService } from '@/components/settings/SettingsService'

/** "Marsh, III, Alden" reads "Alden Marsh III". */
export function fullname(name: string | null | undefined): string {
  const text = (name ?? '').trim().replace(/, ((?:[JS]r\.?|[XIV]+),)/, ' $1')
  const comma = text.indexOf(',')
  return comma > 0 ? `${text.slice(comma + 1).trim()} ${text.slice(0, comma)}` : text
}

/** "$12.5"; nothing for what is no amount. */
export function salary(amount: unknown, decimals = 1): string {
  const text = typeof amount === 'number' || typeof amount === 'string' ? String(amount).trim() : ''
  const value = parseFloat(text.replace(/[^\d.]/g, ''))
  if (Number.isNaN(value)) return ''
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals }
  return `${text.startsWith('-') ? '-' : ''}$${value.toLocaleString('en-US', digits)}`
}

/** The small picture of a golfer, always from the secure host. */
export function thumbnail(photo: string | null | undefined): string {
  if (!photo) return ''
  const path = photo
    .trim()
    .replace('/thumb/', '/small/')
    .replace(/^.+?:\/\/[^/]*/, '')
  return `${useSettingsService().sslUrl}${path.startsWith('/') ? '' : '/'}${path}`
}
