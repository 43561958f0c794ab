import type { Plugin } from 'vite'

/**
 * Features that the oldest supported systems lack, such as iOS 15. The type check can't find them in styles and
 * libraries. `@container` is missing there, too, but may be used: see `ionic.css`.
 */
const LACKING = /AbortSignal\.(timeout|any)|\(\?<[=!]|color-mix\(/

/** Lets the build fail if the app wouldn't run on the oldest supported systems (see `src/systems.d.ts`). */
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
