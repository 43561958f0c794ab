import { reactive, ref } from 'vue'
import { logger } from '@/app/logger'
import { count, sameId, says } from '@/app/readers'
import { ServiceError } from '@/app/request'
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

/** A golfer on their page. Live points are written into these records, not into the cached ones. */
export interface ShownGolfer extends Pick<PlayerBio, 'news' | 'stats' | 'ratio'> {
  /** At first only what the tapped row knew. */
  player?: Player
  /** The current tournament comes first. */
  schedule: ScheduleEvent[]
}

/** Loads a golfer by id. The id comes from the address, so it may be wrong. */
export function useGolfer(id: string, choice?: GolferChoice) {
  const service = usePlayerService()
  const shown = reactive<ShownGolfer>({ player: carriedGolfer(id), news: [], stats: [], schedule: [] })
  const status = ref<'loading' | 'ready' | 'failed' | 'unknown'>('loading')
  /** When the record was requested, and when the server sent it, in ms on the device's clock. */
  let askedAt = 0
  let arrivedAt = 0
  let turn = 0

  /** Returns true when the current record is on the screen. */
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
      // Any other refusal comes from a busy server.
      const isRefused = reason instanceof ServiceError && reason.refused
      const isUnknown = !/^\d+$/.test(id) || (isRefused && says(reason.message, ['not found']))
      // Keep showing an older record after an error.
      if (own === turn && status.value !== 'ready') status.value = isUnknown ? 'unknown' : 'failed'
      return false
    }
    if (choice) void lockGolfers([shown.player!], force)
    return true
  }

  /**
   * The schedule may begin with the next period, although the golfer is still playing in this one. Add the current
   * tournaments.
   */
  async function withTournaments({ player, schedule }: PlayerBio, force: boolean): Promise<ScheduleEvent[]> {
    const { event } = schedule
    const period = count(useGameService().isScoring())
    const isFollowed = !choice?.isNewTeam && seesLiveScores(useLoginService().getTeam())
    const [first] = event
    const isThere = first && first.status !== 'bye' && count(first.period) === period
    if (!period || !isFollowed || player.status?.bye || isThere) return event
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
