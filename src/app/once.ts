import { reactive } from 'vue'

const running = reactive(new Set<string>())

/** True while the task of this name is running. Its button then shows a spinner. */
export const isUnderWay = (name: string): boolean => running.has(name)

/**
 * Runs a task after a tap. While it runs, more taps for the same name do nothing, also on other screens:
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
