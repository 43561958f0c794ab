import { reactive } from 'vue'

const running = reactive(new Set<string>())

/** Its outcome is still to come: the button that sends it shows that. */
export const isUnderWay = (name: string): boolean => running.has(name)

/**
 * What a tap sends goes out once. Until its outcome has settled another tap does nothing, from whichever
 * screen or window it comes:
 *
 *     @click="once('upgrade', () => buy(upgrade))"
 */
export async function once(name: string, send: () => unknown): Promise<void> {
  if (running.has(name)) return
  running.add(name)
  try {
    await send()
  } finally {
    running.delete(name)
  }
}
