/** Each mode with its colour of the status bar. "splash" is the lite look on the start screen. */
export const modes = { lite: '#F6A150', dark: '#000000', splash: '#E6964E' } as const

export type Mode = keyof typeof modes

export const isMode = (value: unknown): value is Mode =>
  typeof value === 'string' && Object.hasOwn(modes, value)

const NIGHT = '#0C0703'
const PAPER = '#ECF0F1'

/** Colour of Android's navigation bar, and whether it counts as light and gets dark buttons. */
export function navigationBarLook(mode: Mode, onStartScreen: boolean, version: number): [string, boolean] {
  if (mode === 'dark') return ['#000', false]
  if (mode === 'splash' || onStartScreen) return [NIGHT, false]
  // Before Android 8 the buttons are always white.
  return version >= 8 ? [PAPER, true] : ['#000000', false]
}

/** What the device, a switch or a caller says, as a mode; undefined when it says nothing of the kind. */
export function readMode(value: unknown): Mode | undefined {
  if (isMode(value)) return value
  if (typeof value === 'boolean') return value ? 'dark' : 'lite'
  if (typeof value === 'object' && value !== null) {
    if ('matches' in value) return value.matches ? 'dark' : 'lite'
    if ('value' in value && typeof value.value === 'boolean') return value.value ? 'dark' : 'lite'
  }
  return undefined
}
