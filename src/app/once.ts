import { reactive } from 'vue'

const running = reactive(new Set<string>())

/** True while this is being sent: its button then shows a spinner. */
export const isUnderWay = (name: string): boolean => running.has(name)

/**
 * Sends something after a tap. More taps do nothing until it has settled, also on other screens and in windows:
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
