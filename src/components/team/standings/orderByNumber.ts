/** Matches numbers such as "1,204.5", but not "-3" or "1e3". */
const NUMBER = /^\d+(,\d+)*(\.\d+)?$/

/**
 * Sorts the rows in place by several fields, for example "rank,-wins,name". A "-" or "!" before a field reverses its
 * order. Texts that are numbers are compared as numbers. Rows without the field come first.
 */
export function orderByNumber<Rows extends object[] | undefined>(
  rows: Rows,
  fields: string | string[],
  reverse = false,
): Rows {
  if (!rows?.[0] || rows.length < 2 || !fields.length) return rows
  const names = typeof fields === 'string' ? fields.split(/,\s*/) : fields
  const keys = names.map((name) => {
    const isDescending = /^[-!]/.test(name)
    return { field: isDescending ? name.slice(1) : name, sign: isDescending ? -1 : 1 }
  })
  rows.sort((a, b) => {
    for (const { field, sign } of keys) {
      const order = compare(textOf(a, field), textOf(b, field))
      if (order) return order * sign
    }
    return 0
  })
  if (reverse) rows.reverse()
  return rows
}

function textOf(row: object | null | undefined, field: string): string | undefined {
  const value = (row as Record<string, unknown> | null | undefined)?.[field]
  return value === null || value === undefined ? undefined : String(value).trim()
}

function compare(a: string | undefined, b: string | undefined): number {
  if (a === b) return 0
  if (a === undefined) return -1
  if (b === undefined) return 1
  if (NUMBER.test(a) && NUMBER.test(b)) return numberOf(a) - numberOf(b)
  const [lowA, lowB] = [a.toLowerCase(), b.toLowerCase()]
  return lowA === lowB ? 0 : lowA < lowB ? -1 : 1
}

const numberOf = (text: string) => Number(text.replaceAll(',', ''))
