import { whole } from '@/app/numbers'
import { nth } from '@/components/player/scoreTexts'
import { written } from '@/components/team/teamStanding'
import type { TableRow } from './standingsRecord'

/** What a table says of a team beside its name. */
interface RowTexts {
  /** Its place in the table, with a word under it. */
  place?: string
  tag?: string
  /** Under the name. */
  note?: string
  figure?: string
  unit?: string
  /** Where the points stand that change while a period is played. */
  points?: 'figure' | 'note'
}

/** `period`: the week, in the playoffs the round. */
export type Text = (row: TableRow, period: number) => RowTexts

const place = (rank?: number) => (rank ? whole(rank) : '')
const points = (value = 0) => whole(value)
const owner = ({ first = '', last = '' }: TableRow) => `${first} ${last}`.trim()

function recordOf(row: TableRow): string | undefined {
  const { wins = 0, losses = 0, ties = 0 } = row
  return wins + losses + ties > 0 ? written(row) : undefined
}

/** Before the season nobody is ahead of anybody. */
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

/** In the second of two playoff leagues. */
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

/** Of all teams in the playoffs, by what they have reached in them. */
export const roundText: Text = (row, round) => ({
  place: place(row.overall),
  note: round > 1 ? `Round ${round}: ${points(row.week)}` : owner(row),
  figure: points(row.total),
  unit: 'playoffs',
  points: 'figure',
})

/** Of one playoff league. */
export const bowlText: Text = (row, round) => ({ ...roundText(row, round), place: place(row.rank) })

/** In a pane beside the best there is no room for more. */
export const buddyText: Text = (row, week) => ({ note: `Week ${week}: ${points(row.week)}`, points: 'note' })

export const buddyRoundText: Text = (row, round) =>
  round > 1 ? { note: `Playoffs: ${points(row.total)}`, points: 'note' } : { note: owner(row) }

/** A buddy's place among all teams: for the week, in the playoffs by what was reached in them. */
export function placeAmong(buddies: TableRow[], index: number, isPlayoffs: boolean): string {
  const placeOf = ({ rank, overall }: TableRow) => (isPlayoffs ? overall || rank : rank || overall)
  return place(placeOf(buddies[index]!)) || (buddies.some(placeOf) ? '–' : `${index + 1}`)
}
