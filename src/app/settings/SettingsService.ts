import { defineStore } from 'pinia'
import { computed, ref, watch } from 'vue'
import { broadcast } from '@/app/events'
import { logDebugLines } from '@/app/logger'
import { bridge } from '@/bridge'
import { createSettingsMap } from './createSettingsMap'
import { fixedSettings } from './fixedSettings'
import { installSource, type Source } from './installSource'
import { SettingsConstants } from './SettingsConstants'

/** "plug" while charging, "full" when unknown, "low" or "critical", otherwise the level in percent. */
export type Battery = 'full' | 'plug' | 'low' | 'critical' | number

/** Facts about the app and the phone, and the member's settings. */
export const useSettingsService = defineStore('SettingsService', () => {
  const fixed = fixedSettings()
  const version = ref('23.08.23')
  const source = ref<Source>('Web')
  const playId = ref<string | false>(false)
  const samsungId = ref<string>()
  /** How long to wait for the device's position, in seconds. True: the default time. False: never ask for it. */
  const geocode = ref<boolean | number>(false)
  /** Whether golfers have photos. Null until a server reply has told. */
  const hasPhotos = ref<boolean | null>(null)
  const debug = ref(SettingsConstants.DEBUG)
  watch(debug, logDebugLines, { immediate: true, flush: 'sync' })

  const inApp = ref(false)
  const started = ref(false)
  const paused = ref(false)
  const online = ref(true)
  const battery = ref<Battery>('full')
  const { config, get, set, remove, save, start, load, isTokenKnown, findToken } = createSettingsMap()

  let onlineBeforePause = true
  /** Timers started after the app became active again. They are canceled when it pauses. */
  const pending = new Set<ReturnType<typeof setTimeout>>()

  const { signals } = bridge()
  signals.onOffline(() => setOnline(false))
  signals.onOnline(() => setOnline(true))
  void signals.ready.then(init)

  async function init(): Promise<void> {
    recognise()
    online.value = readConnection()
    signals.onPause(pause)
    signals.onResume(() => later(200, resume))
    signals.onBattery(setBattery)
    bridge().network?.onChange(isOnline)
    await start()
    started.value = true
    await load()
    broadcast('app:started')
  }

  function recognise(): void {
    const { platform } = bridge()
    const { userAgent, maxTouchPoints } = navigator
    const { classList } = document.body
    const install = installSource({
      platform,
      userAgent,
      touch: maxTouchPoints > 1,
      marks: [...classList],
      forGooglePlay: SettingsConstants.IS_GOOGLE_PLAY,
    })
    source.value = install.source
    inApp.value = install.source !== 'Web'
    if (install.mark) classList.add(install.mark)
    if (install.source === 'Google') playId.value = fixed.id
    if (install.source === 'Samsung') samsungId.value = fixed.id
    // This Android app runs in a window on a Windows computer.
    const onComputer = userAgent.includes('Subsystem for Android(TM)')
    if (onComputer) classList.add('platform-desktop')
    if (onComputer || install.television) geocode.value = false
    if (SettingsConstants.DEBUG && platform.native) debug.value = platform.debugBuild
  }

  function readConnection(): boolean {
    const { network } = bridge()
    if (!inApp.value || !network) return navigator.onLine
    const type = network.type()
    return type ? type !== 'none' : online.value
  }

  /** Checks the connection, and tells the whole app if it has changed. */
  function isOnline(): boolean {
    setOnline(readConnection())
    return online.value
  }

  function setOnline(now: boolean): void {
    if (now === online.value) return
    online.value = now
    if (started.value && !paused.value) broadcast(now ? 'app:online' : 'app:offline')
  }

  function pause(): void {
    pending.forEach(clearTimeout)
    pending.clear()
    if (paused.value) return
    onlineBeforePause = online.value
    paused.value = true
    if (started.value) broadcast('app:paused')
  }

  function resume(): void {
    if (!paused.value) return
    online.value = readConnection()
    paused.value = false
    if (!started.value) return
    if (!online.value) {
      // Some phones get their connection only a moment after they wake up. Check again before telling the app.
      later(1000, () => {
        if (!isOnline()) broadcast('app:offline')
      })
    } else if (!onlineBeforePause) broadcast('app:online')
    broadcast('app:active')
  }

  function later(wait: number, step: () => void): void {
    const timer = setTimeout(() => {
      pending.delete(timer)
      step()
    }, wait)
    pending.add(timer)
  }

  function setBattery(reading: { level: number | null; plugged: boolean }): void {
    const former = battery.value
    const now = batteryState(reading) ?? (former === 'critical' ? 'full' : former)
    battery.value = now
    if (now === former || !started.value || paused.value) return
    if (now === 'critical') broadcast('battery:critical')
    if (former === 'critical') broadcast('battery:ok')
  }

  /** Stores whether golfers have photos, and tells the app if this has changed. Returns whether it has. */
  function setHeadshots(value: unknown): boolean {
    if (typeof value !== 'boolean') return hasPhotos.value ?? false
    if (value === hasPhotos.value) return false
    hasPhotos.value = value
    broadcast('app:headshots')
    return true
  }

  const isDesktop = () =>
    debug.value || source.value === 'Web' || document.body.classList.contains('platform-desktop')

  return {
    ...fixed,
    version,
    source,
    playId,
    samsungId,
    geocode,
    hasPhotos,
    debug,
    inApp,
    started,
    paused,
    /** Change it only through `setOnline`, which tells the whole app. */
    online: computed(() => online.value),
    battery,
    config,
    get,
    set,
    remove,
    save,
    isTokenKnown,
    findToken,
    isOnline,
    setOnline,
    /** A successful reply proves that there is a connection, whatever the phone says. */
    sawConnection: () => setOnline(true),
    setHeadshots,
    isDesktop,
  }
})

function batteryState({ level, plugged }: { level: number | null; plugged: boolean }): Battery | undefined {
  if (level === null) return undefined
  if (plugged) return 'plug'
  if (level === 0) return undefined
  return level <= 5 ? 'critical' : level <= 10 ? 'low' : level
}
