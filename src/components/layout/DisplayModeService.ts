import { defineStore } from 'pinia'
import { onScopeDispose } from 'vue'
import { broadcast, listen } from '@/app/events'
import { logger } from '@/app/logger'
import { useSettingsService } from '@/app/settings/SettingsService'
import { bridge, type Stop } from '@/bridge'
import { colorBars, type Mode, isMode, modes, readMode } from './displayModes'
import { hasTheme, themeNames, themes, toggleTheme } from './themeSheets'

const log = logger('DisplayModeService')

const DEFAULT: Mode = 'lite'
const [KEY_A, KEY_D] = [65, 68]

/** Switches between light and dark with the device's setting. The styles follow the body's class. */
export const useDisplayModeService = defineStore('DisplayModeService', () => {
  const settings = useSettingsService()

  let mode: Mode | undefined
  let starting: Promise<void> | undefined
  let listening: Stop[] | undefined
  let newest = 0
  let forced: Mode | undefined

  const getTheme = (): Mode | false => mode ?? false

  /** No screen uses it so far. */
  function getThemeColor(name?: string): string | false {
    const wanted = name || mode || DEFAULT
    return isMode(wanted) && modes[wanted]
  }

  /** No screen uses it so far. */
  const isTheme = (name?: string) => (name ? hasTheme(name) : getTheme())

  /** Can be called for every screen: only the first call has an effect. */
  function init(): void {
    if (!mode) starting ??= check().finally(() => (starting = undefined))
    listening ??= [...followDevice(), ...followKeys()]
  }

  function remove(): void {
    for (const stop of listening ?? []) stop()
    listening = undefined
  }

  /** Reads the device's setting again and applies it. */
  async function check(): Promise<void> {
    const question = ++newest
    const found = await detect()
    if (question === newest && found !== mode) setTheme(found)
  }

  async function detect(): Promise<Mode> {
    try {
      const dark = await bridge().theme?.isDark()
      if (dark !== undefined) return dark ? 'dark' : 'lite'
    } catch (error) {
      log.warn(`[MODE] ${error}`)
    }
    return deviceScheme().matches ? 'dark' : 'lite'
  }

  function followDevice(): Stop[] {
    const scheme = deviceScheme()
    scheme.addEventListener('change', setTheme)
    const stop = () => scheme.removeEventListener('change', setTheme)
    return [stop, bridge().theme?.onChange(setTheme) ?? (() => {})]
  }

  /** On desktops, Ctrl+A switches between light and dark (on Windows, Ctrl+D). */
  function followKeys(): Stop[] {
    if (!settings.isDesktop() || (settings.source === 'iOS' && !themeNames().length)) return []
    document.addEventListener('keydown', pressed)
    return [() => document.removeEventListener('keydown', pressed)]
  }

  function pressed(event: KeyboardEvent): void {
    // Leave the keys alone in a text field, where Ctrl+A selects the text.
    if (!event.ctrlKey || event.altKey || isField(event.target)) return
    const theme = themes[event.keyCode]
    if (event.keyCode === (isWindows() ? KEY_D : KEY_A)) setTheme(mode !== 'dark')
    else if (theme) toggleTheme(theme)
    else return
    event.preventDefault()
  }

  const isWindows = () => settings.source === 'Windows' || inWindowsSubsystem()

  /**
   * `value` may be a mode's name, `true` for dark, an event of the device, or the name of an optional theme, which is
   * switched on or off. Any other value applies the current mode again.
   */
  function setTheme(value?: unknown): boolean | undefined {
    const wanted = readMode(value)
    if (!wanted && typeof value === 'string' && themeNames().includes(value)) return toggleTheme(value)
    // The newest choice counts. An answer of the device that is still on its way is older, so it will be ignored.
    if (wanted) newest++
    else if (value !== undefined && value !== null) {
      log.warn(`[MODE] Unknown: ${typeof value === 'string' && value ? value : JSON.stringify(value)}`)
    }
    apply(wanted ?? mode ?? DEFAULT)
  }

  function apply(wanted: Mode): void {
    const { classList } = document.body
    for (const name of [...classList]) {
      if (name.startsWith('mode-') && name !== `mode-${wanted}`) classList.remove(name)
    }
    classList.add(`mode-${wanted}`)
    force(wanted)
    colorBars(wanted)
    if (wanted === mode) return
    mode = wanted
    broadcast('app:theme')
  }

  /** Windows draws the window frame of its Android apps. It doesn't know the app's mode, so tell it. */
  function force(wanted: Mode): void {
    const { theme, platform } = bridge()
    if (wanted === 'splash' || wanted === forced) return
    if (!theme || parseFloat(platform.version) < 10 || !inWindowsSubsystem()) return
    forced = wanted
    theme
      .force(wanted === 'dark')
      .catch((reason) => log.warn(`[MODE] Forced "${wanted}" mode error${reason ? `: ${reason}` : '.'}`))
  }

  listen('app:active', () => setTimeout(() => !starting && check()))
  onScopeDispose(remove)

  return { init, remove, check, isTheme, listThemes: themeNames, getTheme, getThemeColor, setTheme }
})

const deviceScheme = () => matchMedia('(prefers-color-scheme: dark)')

const inWindowsSubsystem = () => navigator.userAgent.includes('Subsystem for Android(TM)')

const isField = (target: EventTarget | null) =>
  target instanceof Element && target.closest('input, textarea, [contenteditable]') !== null
