import { changeOf, type Change } from '@/app/markChanged'
import type { LiveRow } from './liveStandingsRecord'
import type { TableRow } from './standingsRecord'

/** Copies a team's live points and ranks into its row. Returns how the points changed, if they did. */
export function followRow(row: TableRow, { id: _id, name: _name, ...live }: LiveRow): Change | undefined {
  const { week = row.week, total = row.total } = live
  const change = changeOf(row.week, week) ?? changeOf(row.total, total)
  // Write only changed fields, so that Vue doesn't draw unchanged rows again.
  const updates = Object.entries(live).filter(([field, value]) => row[field as keyof TableRow] !== value)
  Object.assign(row, Object.fromEntries(updates))
  return change
}
