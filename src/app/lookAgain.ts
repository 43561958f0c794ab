import { useSettingsService } from '@/app/settings/SettingsService'
import { listen } from './events'
import { onScreen } from './screen'

/** Milliseconds between two tries. */
const PAUSE = 10_000

/**
 * While `isMissing` returns true, loads a screen's data again every 10 seconds, and as soon as the phone is online again.
 * It does so only while the screen is in view. Use it in the screen's setup. `load` shouldn't change the screen until it
 * has an answer.
 */
export function lookAgain(isMissing: () => boolean, load: () => unknown): void {
  const settings = useSettingsService()
  let timer: ReturnType<typeof setInterval> | undefined
  const look = () => void (timer && isMissing() && settings.online && !settings.paused && load())
  onScreen({
    entering: () => (timer = setInterval(look, PAUSE)),
    leaving() {
      clearInterval(timer)
      timer = undefined
    },
  })
  listen('app:online', look)
}
