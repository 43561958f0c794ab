import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'

/** On top of the native splash's own fading. */
const DELAY = 500
/** A splash shown over a working app goes by itself, should nobody hide it. */
const LONGEST = 15_000 + DELAY

/** Milliseconds; false or 0 for none, nothing for the usual delay. */
type Delay = number | false | null

const log = logger('SplashScreenService')

/** The picture that the phone itself shows while the app starts. */
export const useSplashScreenService = defineStore('SplashScreenService', () => {
  const settings = useSettingsService()
  const started = new Promise<void>((resolve) => listen('app:started', resolve))

  let active = true
  let greeted = false
  let cancel: (() => void) | undefined

  const isShown = () => active

  /** Resolves true once the splash is hidden, false when there was none. */
  async function hide(delay?: Delay): Promise<boolean> {
    if (!active) return false
    if (!settings.started) {
      await started
      await hide(delay)
      return true
    }
    active = false
    if (!bridge().splash) return false
    if (settings.debug && !greeted) console.info(`[${settings.appname}] Ready.`)
    greeted = true
    await hideAfter(delay ?? DELAY)
    return true
  }

  /** Resolves true once the splash shows, false when it did already or there is none. */
  async function show(delay?: Delay): Promise<boolean> {
    if (active) return false
    if (!settings.started) {
      await started
      await show(delay)
      return true
    }
    const { splash } = bridge()
    if (!splash) return false
    active = true
    if (cancel) {
      // It was meant for the splash before this one.
      log.warn('Cannot hide splash screen.')
      cancel()
    }
    splash.show()
    if (delay !== false && delay !== 0) {
      void hideAfter(delay ?? LONGEST).then((hidden) => {
        if (hidden) active = false
      })
    }
    return true
  }

  /** Resolves false when another call took over before the time was up. */
  function hideAfter(delay: number | false): Promise<boolean> {
    cancel?.()
    return new Promise((resolve) => {
      const end = (hidden: boolean) => {
        clearTimeout(timer)
        cancel = undefined
        if (hidden) bridge().splash?.hide()
        resolve(hidden)
      }
      const timer = delay ? setTimeout(end, delay, true) : undefined
      if (!delay) return end(true)
      cancel = () => end(false)
    })
  }

  return { hide, show, isShown }
})
