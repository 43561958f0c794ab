import { grouped } from '@/app/numbers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { escapeMarkup } from '@/components/markup/ownText'
import { PlayerConstants } from './PlayerConstants'
import { hasTeam, type Player } from './playerRecord'

type Text = string | number | null | undefined

const trimmed = (value: Text): string => String(value ?? '').trim()

/** Splits "Marsh, III, Alden" into "Alden" and "Marsh III". The first name is empty if there is no comma. */
export function splitGolferName(name: Text): [first: string, last: string] {
  const text = trimmed(name).replace(/, ((?:[JS]r\.?|[XIV]+),)/, ' $1')
  const comma = text.indexOf(',')
  return comma > 0 ? [text.slice(comma + 1).trim(), text.slice(0, comma).trim()] : ['', text]
}

/** Turns "Marsh, III, Alden" into "Alden Marsh III". */
export const fullname = (name: Text): string => splitGolferName(name).join(' ').trimStart()

/** Formats a salary in millions: "$12.5". Returns an empty text if it isn't a number. */
export function salary(amount: unknown, decimals = 1): string {
  const text = typeof amount === 'string' ? amount.trim() : ''
  const value = typeof amount === 'number' ? amount : parseFloat(text.replace(/[^\d.]/g, ''))
  if (Number.isNaN(value)) return ''
  const isNegative = value < 0 || text.startsWith('-')
  return `${isNegative ? '-' : ''}$${grouped(Math.abs(value), decimals)}`
}

/** For example "G, $21.5": position, professional team if there is one, and salary. */
export const golferFacts = ({ position, team, salary: price }: Player): string =>
  [position?.startsWith('-') ? '' : position, hasTeam(team) ? team : '', salary(price)]
    .filter(Boolean)
    .join(', ')

/** The address of the golfer's small photo. It always begins with https. */
export function thumbnail(photo: string | null | undefined): string {
  if (!photo) return ''
  const path = photo
    .trim()
    .replace('/thumb/', '/small/')
    .replace(/^.+?:\/\/[^/]*/, '')
  return `${useSettingsService().sslUrl}${path.startsWith('/') ? '' : '/'}${path}`
}

const ratings: Record<string, string> = {
  cold: 'Ice Cold',
  lukewarm: 'Overrated',
  warm: 'On Target',
  hot: 'Hotshot',
  fire: 'On Fire',
}

/** The text for a golfer's value rating, which compares points with salary. */
export function bangforthebuck(status: Text): string {
  const word = trimmed(status)
  return ratings[word] ?? word.slice(0, 1).toUpperCase() + word.slice(1).toLowerCase()
}

/** The label for a line of statistics. "Pts" becomes "Points". */
export const abbrToStat = (label: Text): string => trimmed(label).replace(/^Pts$/, 'Points')

// ------------------------------------------------------------- no screen uses these functions so far

/** Turns "$12.0" into "$12". */
export const nozeroes = (amount: Text): string => trimmed(amount).replace(/\.0*$/, '')

/** The plural of a position: "Golfers", "Outfielders", "First Basemen". */
export function pluralize(title: Text): string {
  const text = trimmed(title)
  if (!text) return ''
  if (/base$/i.test(text)) return `${text}men`
  if (/field$/i.test(text)) return `${text}ers`
  return text + (/s$/i.test(text) ? 'es' : 's')
}

/** Turns "MOSTLY cloudy" into "Mostly Cloudy". If `sentence` is true, changes only the first word. */
export function capitalize(text: Text, sentence = false): string {
  const words = sentence ? /\w{2,}/ : /\w{2,}/g
  return trimmed(text).replace(words, (word) => word.slice(0, 1).toUpperCase() + word.slice(1).toLowerCase())
}

/**
 * Returns the name as markup. Characters that a headline font may lack get their own elements, so that styles can
 * give them another font.
 */
export const specialchars = (name: Text): string =>
  trimmed(name).replace(/[^\w.\s]+/g, (signs) => `<span class="special-char">${escapeMarkup(signs)}</span>`)

/** Makes a CSS class from a name: "King's Cup" becomes "kings-cup". */
export function classname(name: Text): string {
  const key = trimmed(name)
    .toLowerCase()
    .replace("'", '')
    .replace(/^(\w)\.(\w)\./, '$1$2')
    .replace(/\W+/g, '-')
    .replace(/^-|-$/g, '')
  return ['', 'fa', 'tbd'].includes(key) ? 'none' : key
}

// Golf has no short names of positions, cities or teams to spell out, so these functions return the text as it is.
export const abbrToPosition = trimmed
export const abbrToCity = <T>(team: T): T => team
export const abbrToTeamname = <T>(team: T): T => team
export const abbrToColor = (_team?: Text): string[] => [
  PlayerConstants.BAR_COLOR_LIGHT,
  PlayerConstants.BAR_COLOR_DARK,
]
