import { defineStore } from 'pinia'
import { HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { broadcast } from '@/app/events'
import { amount, isRecord, sameId } from '@/app/readers'
import { ask, type Renewal, type Reply } from '@/app/request'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useCacheService } from '@/app/stores/CacheService'
import { openStore } from '@/app/stores/openStore'
import { gamePath } from '@/components/game/gamePath'
import { useGameService } from '@/components/game/GameService'
import { useLoginService, type Team } from '@/components/login/LoginService'
import { CAP, withOneDecimal, salaryTexts } from '@/components/player/salaryCap'
import { readLineup, renewSlots, type Lineup, type Slot } from './lineupRecord'

/** A team's lineup as the server sends it. */
interface RosterData {
  team: Lineup
  /** When the lineup arrived or was last saved, in ms on the device's clock. */
  arrived: number
  [part: string]: unknown
}

/** Errors that mean "the lineup is empty". */
const NOBODY = ['no players', 'no golfers', 'no drivers', 'no roster', 'roster selection']

/** The selected team's lineup and its salary figures. */
export const useTeamService = defineStore('TeamService', () => {
  const cache = useCacheService()
  const dates = useDateService()
  const game = useGameService()
  const login = useLoginService()
  const store = openStore('teams')

  const keyOf = ({ id }: Pick<Team, 'id'>) => `/team/${id}/roster`
  const selected = () => (login.isLoggedIn() ? login.getSelectedTeam() : undefined)

  async function getRoster(force: Renewal = false): Promise<RosterData> {
    const team = selected()
    if (!team) throw new Error('Not logged in.')
    const data = await ask({
      store,
      key: keyOf(team),
      force,
      url: `${useSettingsService().apiUrl}${await gamePath()}/team/${encodeURIComponent(team.id)}/mock`,
      data: { game: game.getDetails().id, teamid: team.id, ...(force && { _: Date.now() }) },
      isWanted: () => sameId(login.getSelectedTeam()?.id, team.id),
      emptyIf: NOBODY,
      offline: 'Lineup not available.',
      read: (reply) => read(reply, team),
      maxAge: lifetime,
    })
    return complete(data)
  }

  function read({ messages, ...reply }: Reply, held: Team): RosterData {
    const arrived = Date.now()
    if (!isRecord(reply.team)) return { ...reply, team: readLineup(facts(held)), arrived }
    if (!messages && reply.team.messages) broadcast('reply:messages', reply.team.messages)
    const team = readLineup(reply.team)
    // The reply may have a new salary cap or team name. Copy them to the member's record, which all screens show.
    const cap = amount(team.razevivez) || held.razevivez
    login.updateTeam({ ...held, ...facts(team), ...(cap && { razevivez: cap }) })
    return { ...reply, team, arrived }
  }

  /** The lineup in the cache, however old, without a request. */
  function recall(): RosterData | undefined {
    const team = selected()
    const data = team && cache.get<RosterData>(store, keyOf(team))
    return data && complete(data)
  }

  /** Returns a copy with the newest facts about the team and with its salary figures. */
  function complete(data: RosterData): RosterData {
    const held = login.getTeam(data.team.id)
    const team: Lineup = { ...data.team, ...facts(held), roster: copy(data.team.roster) }
    team.razevivez = held?.razevivez ?? data.team.razevivez
    getRazeviVez(team)
    return { ...data, team }
  }

  /**
   * Returns the salary cap in millions: 100, or more for teams that won a higher cap for the playoffs. If a lineup is
   * given, also sets its cap, its total salary and the money left.
   */
  function getRazeviVez(lineup?: { razevivez?: string | number; roster?: Slot[] }): string {
    const own = amount((lineup ?? login.getSelectedTeam())?.razevivez)
    const cap = own > 0 && (game.isPlayoffs() || game.isInPlayoffs()) ? own : CAP
    if (lineup) Object.assign(lineup, salaryTexts(lineup.roster ?? [], cap))
    return withOneDecimal(cap)
  }

  /**
   * Updates the cached lineup after a save, so that no request is needed. A lineup without an id belongs to the
   * selected team.
   */
  function updateRoster(saved: Partial<Lineup>): RosterData | undefined {
    const team = saved.id ? login.getTeam(saved.id) : login.getSelectedTeam()
    const data = team && cache.get<RosterData>(store, keyOf(team))
    if (!data) return undefined
    const latest = facts(saved)
    login.updateTeam({ ...team!, ...latest }, false)
    Object.assign(data.team, latest)
    if (saved.roster) data.team.roster = renewSlots(data.team.roster, saved.roster)
    data.arrived = Date.now()
    cache.set(store, keyOf(team!), data, { maxAge: lifetime() })
    return complete(data)
  }

  /** How long the lineup stays correct, in ms. False when the game's calendar sets no limit. */
  function getExpiration(): number | false {
    const trading = game.isTrading() ? 30 * MINUTE : Infinity
    const { trading: current, next, scoring, upcoming } = game.getDetails()
    const limit = Math.min(trading, dates.next([current, next, scoring, upcoming]) || Infinity)
    return limit < Infinity && limit
  }

  const lifetime = () => Math.min(getExpiration() || Infinity, 4 * HOUR)

  function hasExpired(): boolean {
    const team = selected()
    return !team || cache.isExpired(store, keyOf(team))
  }

  /** Call this if the server may have another lineup by now. The next screen then loads it anew. */
  const setExpired = (team: Pick<Team, 'id'>) => cache.setExpired(store, keyOf(team))

  const clearCache = () => cache.clear(store)

  return {
    getRoster,
    recall,
    getRazeviVez,
    updateRoster,
    getExpiration,
    hasExpired,
    setExpired,
    clearCache,
  }
})

/** These fields of a reply belong to the lineup. Don't copy them to the team in the member's record. */
const ofLineup = ['razevivez', 'salarytotal', 'salaryavail', 'announcement']

/** Returns only simple values, such as the name. Lists and groups, such as golfers or points, stay out. */
const facts = (team: Partial<Lineup | Team> = {}): Partial<Team> =>
  Object.fromEntries(
    Object.entries(team).filter(([name, value]) => isScalar(value) && !ofLineup.includes(name)),
  )

const isScalar = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value)

const copy = (roster: Slot[]): Slot[] => JSON.parse(JSON.stringify(roster))
