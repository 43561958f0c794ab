let fingers = 0

for (const name of ['touchstart', 'touchend', 'touchcancel'] as const) {
  document.addEventListener(name, ({ touches }) => (fingers = touches.length), {
    capture: true,
    passive: true,
  })
}

/** Resolves once no finger is on the screen: what it points at must not move away. After 3 seconds in any case. */
export async function untouched(): Promise<void> {
  for (let turn = 0; fingers && turn < 60; turn++) await new Promise((later) => setTimeout(later, 50))
}
