import { logger } from '@/app/logger'
import { bridge, type Insets } from '@/bridge'

const log = logger('Startup')

const sides = ['top', 'right', 'bottom', 'left'] as const

let lastCall = 0

/** Keeps the content out of Android's bars and notches, also when the phone is rotated. */
export async function followInsets(): Promise<void> {
  const { safeArea, statusBar, keyboard } = bridge()
  if (!safeArea) return
  let insets: Insets
  try {
    insets = await safeArea.get()
    statusBar?.setOverlay(true)
    keyboard?.resizeInFullScreen?.()
    // The page now extends behind the bars, so the insets have changed.
    if (statusBar || keyboard?.resizeInFullScreen) insets = await safeArea.get()
  } catch {
    log.warn('[INIT] Missing plugin: SafeArea')
    return
  }
  safeArea.onChange(apply)
  keyboard?.onHidden(askAgain)
  await apply(insets)
}

async function askAgain(): Promise<void> {
  const insets = await bridge()
    .safeArea?.get()
    .catch(() => undefined)
  if (insets) await apply(insets)
}

async function apply(insets: Insets): Promise<void> {
  const call = ++lastCall
  // While the keyboard slides, the phone adds its height to the insets.
  if (await keyboardMoved()) return call === lastCall ? askAgain() : undefined
  const height = needsBarHeight(insets) ? await barHeight() : 0
  if (call === lastCall) write(withNavigationBar(insets, height))
}

/** Waits until the keyboard stops moving, half a second at most. Returns false if it wasn't moving. */
async function keyboardMoved(): Promise<boolean> {
  const moving = () => bridge().keyboard?.moving() ?? false
  if (!moving()) return false
  for (let check = 0; check < 10 && moving(); check++) await new Promise((wait) => setTimeout(wait, 50))
  return true
}

async function barHeight(): Promise<number> {
  try {
    return (await bridge().navigationBar?.height?.()) ?? 0
  } catch {
    log.warn('[INIT] Missing plugin: NavigationBar')
    return 0
  }
}

const needsBarHeight = ({ left, right, bottom }: Insets) =>
  !!pixels(left) || !!pixels(right) || !pixels(bottom)

/**
 * Corrects the insets for the navigation bar: some phones include it at a side where the page already ends, others leave it
 * out at the bottom.
 */
export function withNavigationBar(insets: Insets, height: number): Insets {
  const bar = Math.round(height)
  const [right, bottom, left] = [insets.right, insets.bottom, insets.left].map(pixels)
  if (!(bar > 0) || bottom === bar) return insets
  if (right === bar) return { ...insets, right: 0 }
  if (left === bar) return { ...insets, left: 0 }
  const none = !right && !bottom && !left
  return none && (insets.mode ?? 'app') === 'app' ? { ...insets, bottom: bar } : insets
}

function write(insets: Insets): void {
  for (const side of sides) {
    const value = pixels(insets[side])
    if (value !== undefined)
      document.documentElement.style.setProperty(`--ion-safe-area-${side}`, `${value}px`)
  }
}

/** Rounds to whole pixels. Undefined if the value is no length. */
function pixels(value: number | string | undefined): number | undefined {
  const number = typeof value === 'string' ? parseFloat(value) : value
  return number !== undefined && number >= 0 ? Math.round(number) : undefined
}
