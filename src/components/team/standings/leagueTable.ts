import { sameId } from '@/app/readers'
import { pairUp, type ScoreLine } from '@/components/team/period/scoreboard'
import { orderByNumber } from './orderByNumber'
import { divisionText, leagueText, memberText, playoffText, secondText, type Text } from './rowTexts'
import type { StandingsReport, TableRow } from './standingsRecord'

type Id = number | string

export interface LeagueTable {
  /** 0 before the season. */
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  teams: TableRow[]
  /** The matchups of the period, the one with most points first. */
  lines: ScoreLine<TableRow>[]
  /** `updated` of the last live table that was written into this one. */
  updated?: string
}

/** A part of the table, such as a division. */
export interface Section {
  title?: string
  teams: TableRow[]
  text: Text
}

/** Before the season, the members of the league; then the league or its divisions; finally the playoff leagues. */
export function sectionsOf({ week, playoffs, teams, lines }: LeagueTable): Section[] {
  if (playoffs) return byPlayoffLeague(teams)
  const divisions = byDivision(teams, week ? divisionText : memberText)
  if (divisions.length) return divisions
  return week && lines.length > 1
    ? [{ teams: sorted(teams, 'rank,-wins,losses,week,name'), text: leagueText }]
    : [{ teams: sorted(teams, 'name'), text: memberText }]
}

export const weekPoints = ({ week }: TableRow) => week

/** Makes the records for a screen: copies, since the service keeps the originals. */
export function readTable(
  { standings }: StandingsReport,
  week: number,
): Pick<LeagueTable, 'teams' | 'lines'> {
  const teams = (standings?.teams ?? []).map((row): TableRow => {
    // In the first week the season's points are the week's.
    return { ...row, week: row.week ?? (week === 1 ? row.total : undefined) }
  })
  const isScored = week > 0 || teams.some(({ week }) => week !== undefined)
  return { teams, lines: isScored ? pairUp(teams, weekPoints) : [] }
}

const divisions = new Map([
  ['AV', 'Alder'],
  ['BI', 'Birch'],
  ['CE', 'Cedar'],
  ['DW', 'Dogwood'],
  ['EL', 'Elm'],
  ['FI', 'Fir'],
  ['HK', 'Hickory'],
  ['LR', 'Larch'],
])

/** "AV3" is the third place of the division "AV". */
const divisionOf = ({ code = '' }: TableRow) => code.replace(/\d+$/, '').trim()

/** The divisions of the league, in alphabetical order. Empty if it has none. */
function byDivision(teams: TableRow[], text: Text): Section[] {
  const codes = new Set(teams.map(divisionOf).filter(Boolean))
  if (!codes.size) return []
  return [...new Set([...divisions.keys(), ...codes])].map((code) => ({
    title: divisions.get(code) ?? code,
    teams: sorted(
      teams.filter((team) => divisionOf(team) === code),
      'divrank,rank,code,name',
    ),
    text,
  }))
}

export interface PlayoffLeague {
  id: Id
  name: string
}

/** "Gold" for "Qorvanta Gold Bowl". */
export const shortBowl = (name: string): string => name.replace(/^Qorvanta /, '').replace(/ Bowl$/, '')

/** The playoff leagues of the teams. The server sends the selected team's own first. */
export function playoffLeagues(teams: TableRow[]): PlayoffLeague[] {
  const leagues = new Map<string, PlayoffLeague>()
  for (const { playoffid: id, bracket } of teams) {
    if (id && !leagues.has(`${id}`)) leagues.set(`${id}`, { id, name: shortBowl(bracket || 'Playoff') })
  }
  return [...leagues.values()]
}

/** Two playoff leagues, and the teams outside the playoffs. */
function byPlayoffLeague(teams: TableRow[]): Section[] {
  const [first, second] = playoffLeagues(teams)
  const of = (id?: Id) =>
    sorted(
      teams.filter(({ playoffid }) => (id ? sameId(playoffid, id) : !playoffid)),
      'rank,name',
    )
  if (!first) return [{ teams: of(), text: playoffText }]
  return [
    { teams: of(first.id), text: playoffText },
    ...(second ? [{ title: `${second.name} Teams`, teams: of(second.id), text: secondText }] : []),
    { title: 'Non-Playoff Teams', teams: of(), text: playoffText },
  ].filter(({ teams }) => teams.length)
}

const sorted = (teams: TableRow[], fields: string): TableRow[] => orderByNumber([...teams], fields)
