import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

/** Frame, screen, and what cleans the news there. */
const MY_TEAMS = [/member\/(index|teams)\.vue$/, /safeMarkup\.ts$/]
/** Comes by itself a moment later, for a popup. */
const LATER = /ion-alert\.js$/

/** Compressed script that a phone may have to load before a screen can be used. */
const limits: [screen: string, files: RegExp[], limit: number][] = [
  ['First screen', [], 150_000],
  ['My Teams', [...MY_TEAMS, LATER], 210_000],
]

/** The page's own script, that of these files, and all that they import. */
function scriptsOf(bundle: Rolldown.OutputBundle, files: RegExp[]): Map<string, Rolldown.OutputChunk> {
  const chunks = new Map<string, Rolldown.OutputChunk>()
  const take = (file: string) => {
    const chunk = bundle[file]
    if (chunk?.type !== 'chunk' || chunks.has(file)) return
    chunks.set(file, chunk)
    chunk.imports.forEach(take)
  }
  for (const [file, chunk] of Object.entries(bundle)) {
    if (chunk.type !== 'chunk') continue
    const holds = (pattern: RegExp) => chunk.moduleIds.some((id) => pattern.test(id))
    if (chunk.isEntry || files.some(holds)) take(file)
  }
  return chunks
}

/** Text of the inline script that runs before the first paint. */
const opening = (files: string[]) =>
  readFileSync('src/theme/first-paint.js', 'utf8').replace("'FILES'", JSON.stringify(files))

let scriptHosts = "'self'"

/**
 * Lays colours and script of the first paint into the page, and has the files of the first screen fetched in
 * one go rather than one after the other. Prints what they weigh, and fails a build that has grown too heavy.
 */
export const quickFirstScreen = (): Plugin => ({
  name: 'quick-first-screen',
  configResolved({ env }) {
    // Scripts of others that a release for browsers was told to use.
    const theirs = [env.VITE_AD_SCRIPT, env.VITE_TAG_LIBRARY].filter((address) => /^https:/.test(address))
    scriptHosts = ["'self'", ...theirs.map((address) => new URL(address).origin)].join(' ')
  },
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle }) {
      const start = bundle ? scriptsOf(bundle, []) : new Map()
      // The app's own script first: the others are of no use before it.
      const teams = bundle ? [...scriptsOf(bundle, MY_TEAMS)] : []
      const styles = teams.flatMap(([, chunk]) => [...(chunk.viteMetadata?.importedCss ?? [])])
      const script = opening([...teams.map(([file]) => file), ...styles].map((file) => `/${file}`))
      const hash = createHash('sha256').update(script).digest('base64')
      return {
        // Before the style sheets: a script after them waits until they have come.
        html: html
          .replace("script-src 'self'", `script-src ${scriptHosts} 'sha256-${hash}'`)
          .replace('<title>', () => `<script>${script}</script>\n    <title>`),
        tags: [
          { tag: 'style', children: readFileSync('src/theme/first-paint.css', 'utf8'), injectTo: 'head' },
          ...[...start.keys()]
            .filter((file) => !html.includes(file))
            .map((file) => ({
              tag: 'link',
              attrs: { rel: 'modulepreload', crossorigin: true, href: `/${file}` },
              injectTo: 'head' as const,
            })),
        ],
      }
    },
  },
  generateBundle(_options, bundle) {
    for (const [screen, files, limit] of limits) {
      const scripts = [...scriptsOf(bundle, files).values()]
      const total = scripts.reduce((sum, { code }) => sum + gzipSync(code).length, 0)
      const text = `${screen}: ${(total / 1000).toFixed(1)} kB of compressed script in ${scripts.length} files, ${limit / 1000} kB at most`
      if (total > limit) this.error(text)
      console.log(text)
    }
  },
})
