import { computed, type Ref } from 'vue'
import { DAY, HOUR, MINUTE } from '@/app/clock/calendar'
import { useDateService } from '@/app/clock/DateService'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'

interface Facts {
  /** ms until the next check of the live feed; undefined while none is planned. */
  waiting?: number
  paused: boolean
  online: boolean
  battery: unknown
  week: number
  isScored: boolean
  /** Access codes of the teams on the screen. */
  codes: string[]
  /** The access codes allow live scores. */
  mayFollow: boolean
}

export interface LiveStatus {
  type: 'error' | 'info'
  message: string
  when?: Date
}

/** For staff in debug mode: whether a screen follows live scores, and if not, why. */
export function useLiveStatus(
  waiting: Readonly<Ref<number | undefined>>,
  facts: () => Pick<Facts, 'week' | 'codes' | 'mayFollow'>,
) {
  const settings = useSettingsService()
  return computed(() => {
    if (!settings.debug) return undefined
    const { paused, online, battery } = settings
    const { week, ...team } = facts()
    const isScored = !!week && !!useGameService().isScoring(week)
    const status = liveStatus({ waiting: waiting.value, paused, online, battery, week, isScored, ...team })
    return { ...status, when: useDateService().now() }
  })
}

function liveStatus(facts: Facts): LiveStatus {
  const { waiting, week } = facts
  const reason =
    (facts.paused && 'App is paused.') ||
    (!facts.online && 'App is offline.') ||
    (facts.battery === 'critical' && 'Power critical.') ||
    (!week && 'No week selected.') ||
    (!facts.mayFollow && `Access restricted (${facts.codes.join('/')}).`) ||
    (!facts.isScored && `No live stats for week ${week}.`)
  if (reason) return { type: 'error', message: reason }
  if (waiting === undefined) return { type: 'info', message: 'Checking live stats now...' }
  return { type: 'info', message: `Next stats check in ${delay(waiting)}.` }
}

/** "30s", "2m" */
function delay(wait: number): string {
  const [size, unit] =
    wait < MINUTE ? [1000, 's'] : wait < HOUR ? [MINUTE, 'm'] : wait < DAY ? [HOUR, 'h'] : [DAY, 'd']
  return `${Math.round(wait / (size as number))}${unit}`
}
