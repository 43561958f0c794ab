import { defineStore } from 'pinia'
import { listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge } from '@/bridge'

const log = logger('QuickActionService')

/** The menu that the app's icon has on the home screen. */
export const useQuickActionService = defineStore('QuickActionService', () => {
  const settings = useSettingsService()
  let starting: Promise<boolean> | undefined
  let isStarted = false

  const isSupported = () => !!bridge().quickActions

  /** Fills the menu and reacts to its entries, including the one that launched the app. */
  async function init(): Promise<boolean> {
    if (!settings.started) throw new Error('Not started.')
    if (!isSupported()) throw new Error('Not supported.')
    return (starting ??= start().finally(() => (starting = undefined)))
  }

  async function start(): Promise<boolean> {
    if (isStarted) return true
    const { followAction } = await import('./quickActions')
    await configure()
    isStarted = true
    bridge().quickActions!.onPress(followAction)
    return true
  }

  /** The entries that the phone shows, as JSON. */
  let shown = ''

  async function configure(): Promise<void> {
    const { quickActions } = await import('./quickActions')
    const actions = quickActions()
    // Skip the phone when nothing has changed: the member's record arrives often, mostly with the same teams.
    if (JSON.stringify(actions) === shown) return
    await bridge().quickActions!.set(actions)
    shown = JSON.stringify(actions)
  }

  /** Fills the menu of the app's icon for the current member and their teams. */
  function update(): void {
    if (!isSupported() || starting || !settings.started) return
    const done = isStarted ? configure() : init()
    done.catch((reason) => log.warn('[TOUCH] Cannot configure:', reason))
  }

  const events = ['event:login', 'event:logout', 'update:member', 'app:active'] as const
  for (const event of events) listen(event, update)

  return { init, update, isSupported }
})
