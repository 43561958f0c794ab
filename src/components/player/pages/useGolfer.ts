import { reactive, ref } from 'vue'
import { logger } from '@/app/logger'
import { count, sameId, says } from '@/app/readers'
import { isRefused } from '@/app/request'
import { useGameService } from '@/components/game/GameService'
import { seesLiveScores } from '@/components/login/access'
import { useLoginService } from '@/components/login/LoginService'
import { carriedGolfer } from '@/components/player/carriedGolfer'
import type { Player } from '@/components/player/playerRecord'
import { usePlayerScheduleService } from '@/components/player/PlayerScheduleService'
import { usePlayerService } from '@/components/player/PlayerService'
import type { PlayerBio } from '@/components/player/readBio'
import type { ScheduleEvent } from '@/components/player/scheduleEvent'
import type { GolferChoice } from './golferChoice'
import { lockGolfers } from './lockGolfers'

const log = logger('PlayerCtrl')

/** The golfer's data on the page. These are copies, so that live points don't change the cached records. */
export interface ShownGolfer extends Pick<PlayerBio, 'news' | 'stats' | 'ratio'> {
  /** Until the record has loaded, this has only the fields that the tapped row had. */
  player?: Player
  /** The golfer's tournaments. The current one comes first. */
  schedule: ScheduleEvent[]
}

/** Loads a golfer by the id in the page's address. There may be no such golfer. */
export function useGolfer(id: string, choice?: GolferChoice) {
  const service = usePlayerService()
  const shown = reactive<ShownGolfer>({ player: carriedGolfer(id), news: [], stats: [], schedule: [] })
  const status = ref<'loading' | 'ready' | 'failed' | 'unknown'>('loading')
  /** When the record was requested and when it arrived, in ms on the device's clock. */
  let askedAt = 0
  let arrivedAt = 0
  let turn = 0

  /** Loads the golfer. Returns true if the new record is on the screen. */
  async function load(force = false): Promise<boolean> {
    const own = ++turn
    askedAt = Date.now()
    if (status.value !== 'ready') status.value = 'loading'
    const isKept = !force && !service.hasExpired(id)
    try {
      const bio = structuredClone(await service.findById(id, force))
      const arrived = isKept ? 0 : Date.now()
      const schedule = await withTournaments(bio, force)
      if (own !== turn) return false
      const { player, news, stats, ratio } = bio
      Object.assign(shown, { player, news, stats, ratio, schedule })
      arrivedAt = arrived
      status.value = 'ready'
    } catch (reason) {
      log.warn('Not loaded:', reason)
      // "Not found" means that there is no such golfer. Any other error may come from a busy server, so the member
      // can try again.
      const isUnknown = !/^\d+$/.test(id) || (isRefused(reason) && says(reason.message, ['not found']))
      // If an older record is on the screen, keep it after an error.
      if (own === turn && status.value !== 'ready') status.value = isUnknown ? 'unknown' : 'failed'
      return false
    }
    if (choice) void lockGolfers([shown.player!], force)
    return true
  }

  /**
   * The server's schedule may already begin with next week's tournament, although the golfer is still playing this
   * week's. Add the current tournaments.
   */
  async function withTournaments(
    { player, schedule, stats }: PlayerBio,
    force: boolean,
  ): Promise<ScheduleEvent[]> {
    const { event } = schedule
    const game = useGameService()
    const period = count(game.isScoring())
    const isFollowed = !choice?.isNewTeam && seesLiveScores(useLoginService().getSelectedTeam())
    const [first] = event
    const isThere = first && first.status !== 'bye' && count(first.period) === period
    if (!period || !isFollowed || isThere) return event
    if (player.status?.bye) {
      // Two playoff rounds may be scored at once, because the first was delayed. The golfer may still play in that one.
      const played = stats
        .filter(({ id }) => game.isScoring(id))
        .flatMap(({ id, event = [] }) => event.map((one) => ({ ...one, period: id })))
      return [...played.filter(({ status }) => status !== 'bye'), ...event]
    }
    try {
      const played = await usePlayerScheduleService().findByWeek(period, force)
      const missing = played.filter(({ id }) => id && !event.some((known) => sameId(known.id, id)))
      return [...missing.reverse().map((one) => ({ ...one, period })), ...event]
    } catch (reason) {
      log.info(`Cannot access schedule for week #${period}: ${reason}`)
      return event
    }
  }

  return {
    shown,
    status,
    load,
    hasExpired: () => service.hasExpired(id),
    since: () => Date.now() - askedAt,
    arrivedAt: () => arrivedAt,
  }
}
