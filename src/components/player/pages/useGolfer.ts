import { reactive, ref } from 'vue'
import { logger } from '@/app/logger'
import { count, sameId } from '@/app/readers'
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

/** A golfer on his page. Live points are written into these records, not into those that the service keeps. */
export interface ShownGolfer extends Pick<PlayerBio, 'news' | 'stats' | 'ratio'> {
  /** At first only what the tapped row knew. */
  player?: Player
  /** The tournament of now comes first. */
  schedule: ScheduleEvent[]
}

/** Asked for by his number, which an address may have wrong. */
export function useGolfer(id: string, choice?: GolferChoice) {
  const service = usePlayerService()
  const shown = reactive<ShownGolfer>({ player: carriedGolfer(id), news: [], stats: [], schedule: [] })
  const status = ref<'loading' | 'ready' | 'failed' | 'unknown'>('loading')
  /** When the record was asked for last, and when the server told it, in ms on the device's clock. */
  let askedAt = 0
  let arrivedAt = 0
  let turn = 0

  /** True once he is on the screen as he is now. */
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
      const isUnknown = !/^\d+$/.test(id) || (reason instanceof ServiceError && reason.refused)
      // What is on the screen stays there.
      if (own === turn && status.value !== 'ready') status.value = isUnknown ? 'unknown' : 'failed'
      return false
    }
    if (choice) void lockGolfers([shown.player!], force)
    return true
  }

  /** A schedule may begin with the next period, while he plays in this one. */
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
