import { whole } from '@/app/numbers'
import { nth } from '@/components/player/scoreTexts'
import { written } from '@/components/team/teamStanding'
import type { TableRow } from './standingsRecord'

/** The texts of a team's row, beside its name. */
interface RowTexts {
  /** The place in the table, and a word below it. */
  place?: string
  tag?: string
  /** Below the name. */
  note?: string
  figure?: string
  unit?: string
  /** The text with the points that change during play. */
  points?: 'figure' | 'note'
}

/** `period` is the week, or the playoff round. */
export type Text = (row: TableRow, period: number) => RowTexts

const place = (rank?: number) => (rank ? whole(rank) : '')
const points = (value = 0) => whole(value)
const owner = ({ first = '', last = '' }: TableRow) => `${first} ${last}`.trim()

function recordOf(row: TableRow): string | undefined {
  const { wins = 0, losses = 0, ties = 0 } = row
  return wins + losses + ties > 0 ? written(row) : undefined
}

/** Before the season there are no places yet. */
export const memberText: Text = (row) => ({ note: owner(row) })

export const leagueText: Text = (row, week) => {
  const record = recordOf(row)
  return {
    place: place(row.rank),
    tag: 'rank',
    note: `Week ${week}: ${points(row.week)}`,
    figure: points(row.total),
    unit: record ? `(${record})` : 'total',
    points: 'note',
  }
}

export const divisionText: Text = (row) => {
  const { rank, divrank, total } = row
  const record = recordOf(row)
  return {
    place: place(divrank ?? rank),
    tag: 'rank',
    note: `Total: ${points(total)}${rank && divrank ? ` (${nth(rank)})` : ''}`,
    ...(record && { figure: record, unit: 'win/loss' }),
    points: 'note',
  }
}

export const playoffText: Text = (row, round) => {
  const record = recordOf(row)
  const past = record ? `Record: ${record}` : owner(row)
  return {
    place: place(row.rank),
    tag: 'rank',
    note: row.week === undefined ? past : `Round ${round}: ${points(row.week)}`,
    figure: points(row.total),
    unit: 'playoffs',
    points: 'figure',
  }
}

/** For the second of two playoff leagues. */
export const secondText: Text = (row, round) => {
  const texts = playoffText(row, round)
  return row.week === undefined ? texts : { ...texts, note: `${texts.note} pts` }
}

// ---------------------------------------------------------------- the best teams of all leagues

export const weekText: Text = (row) => ({
  place: place(row.rank),
  note: `Total: ${points(row.total)}`,
  figure: points(row.week),
  unit: 'this week',
  points: 'figure',
})

/** For the best of all teams in the playoffs. */
export const roundText: Text = (row, round) => ({
  place: place(row.overall),
  note: round > 1 ? `Round ${round}: ${points(row.week)}` : owner(row),
  figure: points(row.total),
  unit: 'playoffs',
  points: 'figure',
})

/** For a single playoff league. */
export const bowlText: Text = (row, round) => ({ ...roundText(row, round), place: place(row.rank) })

/** For buddies in the narrow pane. */
export const buddyText: Text = (row, week) => ({ note: `Week ${week}: ${points(row.week)}`, points: 'note' })

export const buddyRoundText: Text = (row, round) =>
  round > 1 ? { note: `Playoffs: ${points(row.total)}`, points: 'note' } : { note: owner(row) }

/** A buddy's place among all teams, by points of the week or of the playoffs. */
export function placeAmong(buddies: TableRow[], index: number, isPlayoffs: boolean): string {
  const placeOf = ({ rank, overall }: TableRow) => (isPlayoffs ? overall || rank : rank || overall)
  return place(placeOf(buddies[index]!)) || (buddies.some(placeOf) ? '–' : `${index + 1}`)
}
