import { whole } from '@/app/numbers'
import { nth } from '@/components/player/scoreTexts'
import { winsAndLosses } from '@/components/team/teamStanding'
import type { TableRow } from './standingsRecord'

/** The texts in a team's row, apart from its name. */
interface RowTexts {
  /** The team's place, for example "12". `tag` is a word below it, such as "rank". */
  place?: string
  tag?: string
  /** The line below the team's name. */
  note?: string
  figure?: string
  unit?: string
  /** Tells which text contains the points. This text is highlighted when the points change. */
  points?: 'figure' | 'note'
}

/** Returns the texts for a row. `period` is the number of the week or playoff round. */
export type Text = (row: TableRow, period: number) => RowTexts

const place = (rank?: number) => (rank ? whole(rank) : '')
const points = (value = 0) => whole(value)
const owner = ({ first = '', last = '' }: TableRow) => `${first} ${last}`.trim()

function recordOf(row: TableRow): string | undefined {
  const { wins = 0, losses = 0, ties = 0 } = row
  return wins + losses + ties > 0 ? winsAndLosses(row) : undefined
}

/** Before the season, teams have no place and no points. */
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

/** Texts for the second of the two playoff leagues. */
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

/** Texts for the best teams of all playoff leagues. */
export const roundText: Text = (row, round) => ({
  place: place(row.overall),
  note: round > 1 ? `Round ${round}: ${points(row.week)}` : owner(row),
  figure: points(row.total),
  unit: 'playoffs',
  points: 'figure',
})

/** Texts for the teams of one playoff league. */
export const bowlText: Text = (row, round) => ({ ...roundText(row, round), place: place(row.rank) })

/** Texts for buddies in the narrow side pane. */
export const buddyText: Text = (row, week) => ({ note: `Week ${week}: ${points(row.week)}`, points: 'note' })

export const buddyRoundText: Text = (row, round) =>
  round > 1 ? { note: `Playoffs: ${points(row.total)}`, points: 'note' } : { note: owner(row) }

/** Returns a buddy's place among all teams of the game. If no buddy has one, returns the place among the buddies. */
export function placeAmong(buddies: TableRow[], index: number, isPlayoffs: boolean): string {
  const placeOf = ({ rank, overall }: TableRow) => (isPlayoffs ? overall || rank : rank || overall)
  return place(placeOf(buddies[index]!)) || (buddies.some(placeOf) ? '–' : `${index + 1}`)
}
