import { gzipSync } from 'node:zlib'
import type { Plugin } from 'vite'

/** Compressed script that a phone may have to load before its first screen can be used. */
const LIMIT = 150_000

/**
 * Prints what the first screen loads, and fails a release that has grown too heavy. Counted are the
 * page's own script, the start screen's, and all that these two import.
 */
export const scriptSizes = (): Plugin => ({
  name: 'script-sizes',
  apply: 'build',
  generateBundle(_options, bundle) {
    const sizes = new Map<string, number>()
    const count = (file: string) => {
      const chunk = bundle[file]
      if (chunk?.type !== 'chunk' || sizes.has(file)) return
      sizes.set(file, gzipSync(chunk.code).length)
      chunk.imports.forEach(count)
    }
    for (const [file, chunk] of Object.entries(bundle)) {
      if (chunk.type !== 'chunk') continue
      if (chunk.isEntry || chunk.facadeModuleId?.endsWith('/splash/index.vue')) count(file)
    }
    const total = [...sizes.values()].reduce((sum, size) => sum + size, 0)
    const text = `First screen: ${(total / 1000).toFixed(1)} kB of compressed script, ${LIMIT / 1000} kB at most`
    if (total > LIMIT) this.error(text)
    console.log(text)
  },
})
