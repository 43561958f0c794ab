import { listen } from './events'

/**
 * Loads code without a tap that the member could repeat. If that fails, it tries again once the phone is online:
 *
 *     const { createBarChart } = await whenever(() => import('./createBarChart'))
 */
export async function whenever<T>(load: () => Promise<T>): Promise<T> {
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
