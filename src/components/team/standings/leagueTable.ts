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
  /** The matchups of the period, the leading one first. */
  lines: ScoreLine<TableRow>[]
  /** The live table that was written into this one last. */
  updated?: string
}

/** A part of the table, perhaps under a heading of its own. */
export interface Section {
  title?: string
  teams: TableRow[]
  text: Text
}

/** The table as the season has it: members, then the league or its divisions, then the playoff leagues. */
export function sectionsOf({ week, playoffs, teams, lines }: LeagueTable): Section[] {
  if (playoffs) return byPlayoffLeague(teams)
  const divisions = byDivision(teams, week ? divisionText : memberText)
  if (divisions.length) return divisions
  return week && lines.length > 1
    ? [{ teams: sorted(teams, 'rank,-wins,losses,week,name'), text: leagueText }]
    : [{ teams: sorted(teams, 'name'), text: memberText }]
}

export const weekPoints = ({ week }: TableRow) => week

/** The records of a screen: what the service keeps is left as it is. */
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

/** "AV3" is a place in the division "AV". */
const divisionOf = ({ code = '' }: TableRow) => code.replace(/\d+$/, '').trim()

/** All divisions of the league, in their order; none in a league without. */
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

/** "Qorvanta Gold Bowl" is called "Gold". */
export const shortBowl = (name: string): string => name.replace(/^Qorvanta /, '').replace(/ Bowl$/, '')

/** The league's playoff leagues, the team's own first: so the server names them. */
export function playoffLeagues(teams: TableRow[]): PlayoffLeague[] {
  const leagues = new Map<string, PlayoffLeague>()
  for (const { playoffid: id, bracket } of teams) {
    if (id && !leagues.has(`${id}`)) leagues.set(`${id}`, { id, name: shortBowl(bracket || 'Playoff') })
  }
  return [...leagues.values()]
}

/** Two playoff leagues, and who is out. */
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
