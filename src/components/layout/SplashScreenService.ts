import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'

/** Milliseconds before the splash begins to fade out. */
const DELAY = 500
/** Milliseconds after which a splash shown over the running app hides by itself, in case no code hides it. */
const LONGEST = 15_000 + DELAY

/**
 * Milliseconds until the splash is hidden; `null` for the usual delay. With `false` or 0, `hide` acts at once, and a
 * splash from `show` stays until `hide` is called.
 */
type Delay = number | false | null

const log = logger('SplashScreenService')

/** The picture that the phone shows while the app starts. */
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

  /** Resolves true once the splash shows, false when it was shown already or there is none. */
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
      // Cancel a call of `hide` that is still waiting: it was meant for the previous splash screen.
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

  /** Resolves false when another call replaces this one before the time is up. */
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
