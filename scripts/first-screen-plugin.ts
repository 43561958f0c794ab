import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

/** Compressed script that a phone may have to load before its first screen can be used. */
const LIMIT = 150_000

/** The page's own script, the start screen's, and all that these two import. */
function firstScreen(bundle: Rolldown.OutputBundle): Map<string, Rolldown.OutputChunk> {
  const chunks = new Map<string, Rolldown.OutputChunk>()
  const take = (file: string) => {
    const chunk = bundle[file]
    if (chunk?.type !== 'chunk' || chunks.has(file)) return
    chunks.set(file, chunk)
    chunk.imports.forEach(take)
  }
  for (const [file, chunk] of Object.entries(bundle)) {
    if (chunk.type !== 'chunk') continue
    if (chunk.isEntry || chunk.facadeModuleId?.endsWith('/splash/index.vue')) take(file)
  }
  return chunks
}

/**
 * Fetches the first screen's script in one go rather than file after file, prints what it weighs, and
 * fails a build that has grown too heavy.
 */
export const quickFirstScreen = (): Plugin => ({
  name: 'quick-first-screen',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle }) {
      if (!bundle) return html
      return [...firstScreen(bundle).keys()]
        .filter((file) => !html.includes(file))
        .map((file) => ({
          tag: 'link',
          attrs: { rel: 'modulepreload', crossorigin: true, href: `/${file}` },
          injectTo: 'head' as const,
        }))
    },
  },
  generateBundle(_options, bundle) {
    const total = [...firstScreen(bundle).values()].reduce((sum, { code }) => sum + gzipSync(code).length, 0)
    const text = `First screen: ${(total / 1000).toFixed(1)} kB of compressed script, ${LIMIT / 1000} kB at most`
    if (total > LIMIT) this.error(text)
    console.log(text)
  },
})
