import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import type { PushState } from './pushState'

const log = logger('PushNotifyService')

/** Two short vibrations: vibration, pause and vibration in ms. */
const TWICE = [150, 75, 150]
/** One vibration in ms, for iPhones, which can't vibrate in a pattern. */
const ONCE = 400

/** Sound, vibration and icon number, as the member has set them. Does nothing before push is started. */
export function createAlerts(state: PushState) {
  let playing: { stop(): void; ended: Promise<unknown> } | undefined
  let lastCall = 0

  async function play(sound?: string | false, vibration?: boolean | number | number[]): Promise<void> {
    const file = fileOf(sound)
    const call = ++lastCall
    if (file && playing) {
      playing.stop()
      await playing.ended
      if (call !== lastCall) return
    }
    vibrate(vibration)
    if (!file) return
    const player = (playing = bridge().sounds?.play(file))
    await player?.ended
    if (playing === player) playing = undefined
  }

  /** The file to play. Its name comes from the server, so a path is refused. */
  function fileOf(sound: string | false | undefined): string | undefined {
    const option = state.settings?.sound ?? true
    if (!state.settings || !option || !sound) return undefined
    const name = sound.toLowerCase() === 'default' ? option : sound
    if (typeof name !== 'string' || !/^[\w-]+(\.\w+)?$/.test(name) || name === 'default') return undefined
    return `media/${name.replace(/\.\w+$/, '.mp3')}`
  }

  /** Vibrates for some ms or in a pattern. Returns false if the phone can't or the member doesn't want it. */
  function vibrate(pattern?: boolean | number | number[]): boolean {
    const option = state.settings?.vibrate ?? true
    const { vibration, platform } = bridge()
    if (!vibration || !state.settings || !option || pattern === false) return false
    const usual = platform.name === 'ios' ? ONCE : TWICE
    const given = [pattern, option].find(
      (value) => typeof value === 'number' || (Array.isArray(value) && value.length),
    )
    vibration.vibrate((given as number | number[]) || usual)
    return true
  }

  /** Shows a number on the app's icon. Returns false if the phone can't or the member doesn't want it. */
  async function badge(number: number): Promise<number | false> {
    const shown = Math.max(0, Math.trunc(number) || 0)
    const option = state.settings?.badge ?? true
    if (!bridge().badge || !state.settings || !option || state.service === 'google') return false
    try {
      await bridge().badge!.set(shown)
      return shown
    } catch (reason) {
      log.warn('[PUSH] Badge error:', reason)
      return false
    }
  }

  return { play, vibrate, badge }
}
