import { defineStore } from 'pinia'
import type { ScheduleReport, StandingsReport, StandingsRow } from './standingsRecord'

type Id = number | string

/** The three reports of the selected team, by the names of the server. */
export type ReportKind = 'standings' | 'week' | 'matchup'

/** Tables, ranks and the matchup schedule. */
export const useStandingsService = defineStore('StandingsService', () => {
  /** The league's table, after the given week or as it stands. */
  async function getStandings(_week?: number | boolean, _force = false): Promise<StandingsReport> {
    throw new Error('No standings reports available.')
  }

  /** The best teams of a period; without a week, of the one being scored or scored last. */
  async function getWeekly(_week?: number, _force = false): Promise<StandingsReport> {
    throw new Error('No week reports available.')
  }

  async function getSchedule(_force = false): Promise<ScheduleReport> {
    throw new Error('No matchup reports available.')
  }

  /** A team's row in the league's table; without an id the selected team's. */
  async function getTeamRecord(_team?: Id | { id: Id }, _week?: number): Promise<StandingsRow | undefined> {
    return undefined
  }

  const hasExpired = (_report: ReportKind = 'standings', _week?: Id): boolean => true
  const clearCache = () => {}

  return { getStandings, getWeekly, getSchedule, getTeamRecord, hasExpired, clearCache }
})
