import { logger } from '@/app/logger'
import { bridge } from '@/bridge'
import type { PushState } from './pushState'

const log = logger('PushNotifyService')

const SHORT_LONG = [150, 75, 150]
const ONCE = 400

/** How the phone draws attention: as the member wants it, and not before push was started. */
export function createAlerts(state: PushState) {
  let playing: { stop(): void; ended: Promise<unknown> } | undefined
  let newest = 0

  async function play(sound?: string | false, vibration?: boolean | number | number[]): Promise<void> {
    const file = fileOf(sound)
    const turn = ++newest
    if (file && playing) {
      playing.stop()
      await playing.ended
      if (turn !== newest) return
    }
    vibrate(vibration)
    if (!file) return
    const player = (playing = bridge().sounds?.play(file))
    await player?.ended
    if (playing === player) playing = undefined
  }

  /** The names come from outside: only files beside each other can be meant. */
  function fileOf(sound: string | false | undefined): string | undefined {
    const option = state.settings?.sound ?? true
    if (!state.settings || !option || !sound) return undefined
    const name = sound.toLowerCase() === 'default' ? option : sound
    if (typeof name !== 'string' || !/^[\w-]+(\.\w+)?$/.test(name) || name === 'default') return undefined
    return `media/${name.replace(/\.\w+$/, '.mp3')}`
  }

  /** For so many ms, by a pattern, or as usual; false where that can't be, or isn't wanted. */
  function vibrate(pattern?: boolean | number | number[]): boolean {
    const option = state.settings?.vibrate ?? true
    const { vibration, platform } = bridge()
    if (!vibration || !state.settings || !option || pattern === false) return false
    const usual = platform.name === 'ios' ? ONCE : SHORT_LONG
    const wanted = [pattern, option].find(
      (one) => typeof one === 'number' || (Array.isArray(one) && one.length),
    )
    vibration.vibrate((wanted as number | number[]) || usual)
    return true
  }

  /** Shows a number on the app's icon. */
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
