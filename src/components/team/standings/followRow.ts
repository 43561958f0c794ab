import { changeOf, type Change } from '@/app/markChanged'
import type { LiveRow } from './liveStandingsRecord'
import type { TableRow } from './standingsRecord'

/** Writes a team's live figures into its row. Returns how its points changed. */
export function followRow(row: TableRow, { id: _id, name: _name, ...live }: LiveRow): Change | undefined {
  const { week = row.week, total = row.total } = live
  const change = changeOf(row.week, week) ?? changeOf(row.total, total)
  // Write only changed fields, so that an unchanged row isn't drawn again.
  const updates = Object.entries(live).filter(([field, value]) => row[field as keyof TableRow] !== value)
  Object.assign(row, Object.fromEntries(updates))
  return change
}
