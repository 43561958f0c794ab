import { listen } from './events'

/**
 * Code that comes by itself, without a tap that could be repeated: if it can't be fetched now, it comes with the
 * connection.
 *
 *     const { createBarChart } = await whenever(() => import('./barChart'))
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
