import { bridge } from '@/bridge'

/** The color of the status bar in each mode. "splash" is the light mode on the start screen. */
export const modes = { lite: '#F6A150', dark: '#000000', splash: '#E6964E' } as const

export type Mode = keyof typeof modes

export const isMode = (value: unknown): value is Mode =>
  typeof value === 'string' && Object.hasOwn(modes, value)

const NIGHT = '#0C0703'
const PAPER = '#ECF0F1'

/** Colors Android's status bar and navigation bar like the screen between them. */
export function colorBars(mode: Mode): void {
  const { platform, statusBar, navigationBar } = bridge()
  if (platform.name !== 'android') return
  const onStartScreen = ['', '#/'].includes(location.hash)
  const place = mode === 'lite' && onStartScreen ? 'splash' : mode
  statusBar?.setColor(modes[place])
  statusBar?.setStyle(mode === 'dark' ? 'light' : 'dark')
  navigationBar?.setColor(...navigationBarLook(place, parseFloat(platform.version)))
}

/** The bar's color, and whether it is light and needs dark buttons. */
function navigationBarLook(mode: Mode, version: number): [string, boolean] {
  if (mode === 'dark') return ['#000', false]
  if (mode === 'splash') return [NIGHT, false]
  // Before Android 8 the buttons are always white.
  return version >= 8 ? [PAPER, true] : ['#000000', false]
}

/**
 * Reads a mode from a mode's name, a flag for dark, or an event of the device. Returns undefined for anything else.
 */
export function readMode(value: unknown): Mode | undefined {
  if (isMode(value)) return value
  if (typeof value === 'boolean') return value ? 'dark' : 'lite'
  if (typeof value === 'object' && value !== null) {
    if ('matches' in value) return value.matches ? 'dark' : 'lite'
    if ('value' in value && typeof value.value === 'boolean') return value.value ? 'dark' : 'lite'
  }
  return undefined
}
