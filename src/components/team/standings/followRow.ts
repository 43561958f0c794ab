import type { LiveRow } from './liveStandingsRecord'
import type { TableRow } from './standingsRecord'

const POINTS = ['week', 'total']

/** Writes what a live table tells of a team into its row; true when that changed its points. */
export function followRow(row: TableRow, { id: _id, name: _name, ...live }: LiveRow): boolean {
  const news = Object.entries(live).filter(([field, value]) => row[field as keyof TableRow] !== value)
  Object.assign(row, Object.fromEntries(news))
  return news.some(([field]) => POINTS.includes(field))
}
