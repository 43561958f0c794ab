import { sameId } from '@/app/readers'
import { pairUp, type ScoreLine } from '@/components/team/period/scoreboard'
import { orderByNumber } from './orderByNumber'
import { divisionText, leagueText, memberText, playoffText, secondText, type Text } from './rowTexts'
import type { StandingsReport, TableRow } from './standingsRecord'

type Id = number | string

export interface LeagueTable {
  /** The week or playoff round as a number from 1 to 21; 0 before the season. */
  week: number
  /** Playoff round, 0 in the regular season. */
  playoffs: number
  teams: TableRow[]
  /** The matchups of this period. The one whose leader has most points comes first. */
  lines: ScoreLine<TableRow>[]
  /** Tells which version of the live standings is on the screen. */
  updated?: string
}

/** A part of the standings with its own title, such as a division. */
export interface Section {
  title?: string
  teams: TableRow[]
  text: Text
}

/**
 * Splits the standings into sections: before the season the members, in the regular season the league or its
 * divisions, then the playoff leagues.
 */
export function sectionsOf({ week, playoffs, teams, lines }: LeagueTable): Section[] {
  if (playoffs) return byPlayoffLeague(teams)
  const divisions = byDivision(teams, week ? divisionText : memberText)
  if (divisions.length) return divisions
  return week && lines.length > 1
    ? [{ teams: sorted(teams, 'rank,-wins,losses,week,name'), text: leagueText }]
    : [{ teams: sorted(teams, 'name'), text: memberText }]
}

export const weekPoints = ({ week }: TableRow) => week

/** Turns a report into the data of a screen. It copies the records, because the originals are in the cache. */
export function readTable(
  { standings }: StandingsReport,
  week: number,
): Pick<LeagueTable, 'teams' | 'lines'> {
  const teams = (standings?.teams ?? []).map((row): TableRow => {
    // In the first week, a team's points of the season are also its points of the week.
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

/** Reads the division from a team's code: "AV3" is place 3 in the division "AV". */
const divisionOf = ({ code = '' }: TableRow) => code.replace(/\d+$/, '').trim()

/** Returns a section for each division, in alphabetical order. Returns none if the league has no divisions. */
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

/** Shortens "Qorvanta Gold Bowl" to "Gold". */
export const shortBowl = (name: string): string => name.replace(/^Qorvanta /, '').replace(/ Bowl$/, '')

/** Lists the playoff leagues of these teams. The selected team's own comes first, as in the server's reply. */
export function playoffLeagues(teams: TableRow[]): PlayoffLeague[] {
  const leagues = new Map<string, PlayoffLeague>()
  for (const { playoffid: id, bracket } of teams) {
    if (id && !leagues.has(`${id}`)) leagues.set(`${id}`, { id, name: shortBowl(bracket || 'Playoff') })
  }
  return [...leagues.values()]
}

/** Returns a section for each of the two playoff leagues, and one for the teams that missed the playoffs. */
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
