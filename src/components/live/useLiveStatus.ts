import { computed, type Ref } from 'vue'
import { DAY, HOUR, MINUTE } from '@/app/clock/calendar'
import { useSettingsService } from '@/app/settings/SettingsService'
import { useGameService } from '@/components/game/GameService'

interface Loop {
  /** ms to the next look; nothing while none is planned. */
  waiting?: number
  paused: boolean
  online: boolean
  battery: unknown
  week: number
  isScored: boolean
  /** Access codes of the teams that the scores concern. */
  codes: string[]
  mayFollow: boolean
}

export interface LiveStatus {
  type: 'error' | 'info'
  message: string
}

/** For staff in debug mode: why a screen follows the points of a week, or doesn't. */
export function useLiveStatus(
  waiting: Readonly<Ref<number | undefined>>,
  facts: () => Pick<Loop, 'week' | 'codes' | 'mayFollow'>,
) {
  const settings = useSettingsService()
  return computed(() => {
    if (!settings.debug) return undefined
    const { paused, online, battery } = settings
    const { week, ...team } = facts()
    const isScored = !!week && !!useGameService().isScoring(week)
    return liveStatus({ waiting: waiting.value, paused, online, battery, week, isScored, ...team })
  })
}

function liveStatus(loop: Loop): LiveStatus {
  const { waiting, week } = loop
  const reason =
    (loop.paused && 'App is paused.') ||
    (!loop.online && 'App is offline.') ||
    (loop.battery === 'critical' && 'Power critical.') ||
    (!week && 'No week selected.') ||
    (!loop.mayFollow && `Access restricted (${loop.codes.join('/')}).`) ||
    (!loop.isScored && `No live stats for week ${week}.`)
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
