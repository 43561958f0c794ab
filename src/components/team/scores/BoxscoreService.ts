import { defineStore } from 'pinia'
import type { Player } from '@/components/player/playerRecord'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import type { BoxscoreReport } from './boxscoreRecord'

type Id = number | string

/** One tournament with the game's golfers who play in it. */
export interface TournamentReport {
  week: number
  event: ScheduleEvent
  /** Absent when the server doesn't tell the field. */
  player?: Player[]
}

/** Matchups and tournaments of a period. */
export const useBoxscoreService = defineStore('BoxscoreService', () => {
  /** Without a week: the one being scored, else the latest report. `other`: a team other than the selected. */
  async function getBoxscore(_week?: number | false, _other?: Id, _force = false): Promise<BoxscoreReport> {
    throw new Error('No boxscore available.')
  }

  const hasExpired = (_week?: number | false, _other?: Id): boolean => true

  async function getEvent(_id: Id, _week?: number, _force = false): Promise<TournamentReport> {
    throw new Error('No event data available.')
  }

  const clearCache = () => {}

  return { getBoxscore, hasExpired, getEvent, clearCache }
})
