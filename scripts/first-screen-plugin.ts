import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

const START = /splash\/index\.vue$/
const MY_TEAMS = /(splash\/index|member\/index|member\/teams)\.vue$|safeMarkup\.ts$|ion-alert\.js$/

/** Compressed script that a phone may have to load before a screen can be used. */
const limits: [screen: string, files: RegExp, limit: number][] = [
  ['First screen', START, 150_000],
  ['My Teams', MY_TEAMS, 210_000],
]

/** The page's own script, that of these files, and all that they import. */
function scriptsOf(bundle: Rolldown.OutputBundle, files: RegExp): Map<string, Rolldown.OutputChunk> {
  const chunks = new Map<string, Rolldown.OutputChunk>()
  const take = (file: string) => {
    const chunk = bundle[file]
    if (chunk?.type !== 'chunk' || chunks.has(file)) return
    chunks.set(file, chunk)
    chunk.imports.forEach(take)
  }
  for (const [file, chunk] of Object.entries(bundle)) {
    if (chunk.type !== 'chunk') continue
    if (chunk.isEntry || files.test(chunk.facadeModuleId ?? '')) take(file)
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
      return [...scriptsOf(bundle, START).keys()]
        .filter((file) => !html.includes(file))
        .map((file) => ({
          tag: 'link',
          attrs: { rel: 'modulepreload', crossorigin: true, href: `/${file}` },
          injectTo: 'head' as const,
        }))
    },
  },
  generateBundle(_options, bundle) {
    for (const [screen, files, limit] of limits) {
      const scripts = [...scriptsOf(bundle, files).values()]
      const total = scripts.reduce((sum, { code }) => sum + gzipSync(code).length, 0)
      const text = `${screen}: ${(total / 1000).toFixed(1)} kB of compressed script, ${limit / 1000} kB at most`
      if (total > limit) this.error(text)
      console.log(text)
    }
  },
})
