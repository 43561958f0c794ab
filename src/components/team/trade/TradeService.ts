import { defineStore } from 'pinia'
import { ref } from 'vue'
import { askBeforeUnload } from '@/app/askBeforeUnload'
import { counted } from '@/app/clock/calendar'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { sameId, says } from '@/app/readers'
import { Outdated } from '@/app/request'
import { tell } from '@/components/layout/popup'
import { useLoginService } from '@/components/login/LoginService'
import type { Player } from '@/components/player/playerRecord'
import { blankRoster, type Lineup } from '@/components/team/lineupRecord'
import { useTeamService } from '@/components/team/TeamService'
import { lockTrades } from './lockTrades'
import {
  withOriginal,
  checkLineup,
  isPending,
  mergeRoster,
  restoreGolfer,
  type TradeTeam,
} from './tradeRoster'

export type * from './tradeRoster'

const log = logger('TradeService')

/** True if the team was deleted or the sign-in has expired. */
export const isAccessDenied = (reason: unknown): boolean =>
  reason instanceof Error && says(reason.message, ['access denied'])

/** The selected team's lineup with its pending trades. All screens share this one record. */
export const useTradeService = defineStore('TradeService', () => {
  const login = useLoginService()
  const lineups = useTeamService()
  const team = ref<TradeTeam>(emptyTeam())
  let errors: string[] = []

  const isSelected = () => sameId(team.value.id, login.getSelectedTeam()?.id)

  /** Returns the selected team's lineup from the cache, without a request. */
  function recall(): TradeTeam {
    if (!isSelected()) {
      const known = lineups.recall()
      team.value = known ? withoutTrades(known.team) : emptyTeam()
    }
    return team.value
  }

  async function getRoster(force = false): Promise<TradeTeam> {
    recall()
    try {
      const canceled = updateLineup((await lineups.getRoster(force)).team)
      if (canceled.length) void tell('Check Your Lineup', canceled.join('\n'))
    } catch (reason) {
      if (reason instanceof Outdated || isAccessDenied(reason) || !isSelected()) throw reason
      log.warn('Lineup not renewed:', reason)
    }
    await lockTrades(team.value.roster)
    return team.value
  }

  /** Updates the lineup on the screen. Returns why pending trades were canceled, if they were. */
  function updateLineup(latest: Lineup): string[] {
    if (!sameId(latest.id, login.getSelectedTeam()?.id)) throw new Outdated()
    if (!isSelected()) {
      team.value = withoutTrades(latest)
      return []
    }
    const { roster, ...facts } = latest
    const shown = team.value
    Object.assign(shown, facts)
    const canceled = mergeRoster(shown.roster, roster, ({ id }) => log.error(`Not found: ${id}`))
    lineups.getRazeviVez(shown)
    return canceled
  }

  const getTrades = () => team.value.roster.filter(isPending)
  const countTrades = () => getTrades().length
  /** No screen uses it so far. */
  const getPlayer = (slot: string) => team.value.roster.find(({ id }) => sameId(id, slot))?.player

  /**
   * Puts a golfer into a place of the lineup. `id` is the id of the place or of the golfer who is there now. Returns
   * false if there is no such place.
   */
  function trade(id: string | number, player: Player): boolean {
    const slot = team.value.roster.find((slot) => sameId(slot.id, id) || sameId(slot.player?.id, id))
    if (slot) slot.player = player
    return !!slot
  }

  /** Checks whether the lineup can be saved. If not, `getErrors` returns the reasons. */
  function validate(lineup: Partial<TradeTeam> = team.value): boolean {
    lineup.roster ??= blankRoster()
    const check = checkLineup(lineup as TradeTeam)
    errors = check.errors
    return check.isValid
  }

  /** Cancels the pending trade in one place, or all pending trades. */
  function reset(id?: string | number): void {
    for (const slot of team.value.roster) if (id === undefined || sameId(slot.id, id)) restoreGolfer(slot)
    if (id !== undefined) broadcast('event:updateRoster')
  }

  askBeforeUnload(() => countTrades() > 0)
  listen('member:signOut', (steps) => {
    if (countTrades()) steps.push(`cancel your ${counted(countTrades(), 'pending trade')}`)
  })
  listen('event:logout', () => (team.value = emptyTeam()))

  return {
    team,
    recall,
    getRoster,
    updateLineup,
    getTrades,
    countTrades,
    getPlayer,
    trade,
    validate,
    getErrors: () => errors,
    reset,
  }
})

/**
 * An empty lineup, until the real one is known. It has no team id, so that no screen takes it for its team's lineup.
 */
const emptyTeam = (): TradeTeam => ({ roster: blankRoster() }) as TradeTeam

const withoutTrades = (lineup: Lineup): TradeTeam => ({ ...lineup, roster: lineup.roster.map(withOriginal) })
