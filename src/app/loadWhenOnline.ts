import { listen } from './events'

/**
 * Loads code that no tap asked for, so the member couldn't tap again. If it fails, it tries again once online:
 *
 *     const { createBarChart } = await loadWhenOnline(() => import('./createBarChart'))
 */
export async function loadWhenOnline<T>(load: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await load()
    } catch {
      await new Promise<void>((done) => {
        const stop = listen('app:online', () => {
          stop()
          done()
        })
      })
    }
  }
}
