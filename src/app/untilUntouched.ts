let fingers = 0

for (const name of ['touchstart', 'touchend', 'touchcancel'] as const) {
  document.addEventListener(name, ({ touches }) => (fingers = touches.length), {
    capture: true,
    passive: true,
  })
}

/**
 * Resolves when no finger is on the screen, or after 3 seconds. Wait for it before moving content that the member may
 * be about to tap.
 */
export async function untilUntouched(): Promise<void> {
  for (let turn = 0; fingers && turn < 60; turn++) await new Promise((later) => setTimeout(later, 50))
}
