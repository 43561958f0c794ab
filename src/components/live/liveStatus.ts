import { DAY, HOUR, MINUTE } from '@/components/settings/calendar'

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

/** For staff: why the scores are followed, or aren't. */
export function liveStatus(loop: Loop): LiveStatus {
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
