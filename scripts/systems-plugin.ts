import type { Plugin } from 'vite'

/**
 * Features that the oldest supported systems lack. The type check misses them, since they are in styles and
 * libraries.
 */
const LACKING = /AbortSignal\.(timeout|any)|\(\?<[=!]|color-mix\(|@container/

/** Fails a build that would not run on the oldest supported systems (`src/systems.d.ts`). */
export const runsOnOldSystems = (): Plugin => ({
  name: 'runs-on-old-systems',
  apply: 'build',
  generateBundle(_options, bundle) {
    for (const [file, output] of Object.entries(bundle)) {
      if (!/\.(js|css)$/.test(file)) continue
      const text = output.type === 'chunk' ? output.code : String(output.source)
      const [found] = LACKING.exec(text) ?? []
      if (found) this.error(`${file} uses "${found}", which iOS 15 lacks.`)
    }
  },
})
