import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

/** The frame and screen of My Teams, and the code that cleans its news. */
const MY_TEAMS = [/member\/(index|teams)\.vue$/, /safeMarkup\.ts$/]
/** The code of popups, which is loaded a moment after the first screen. */
const LATER = /ion-alert\.js$/

/** Limits for the compressed script that a phone must load before a screen can be used. */
const limits: [screen: string, files: RegExp[], limit: number][] = [
  ['First screen', [], 150_000],
  ['My Teams', [...MY_TEAMS, LATER], 210_000],
]

/** The page's own script, the scripts of these files, and all that they import. */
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
 * Puts the style and script of the first paint into the page, and makes it load all files of the first screen at once
 * instead of one after the other. Prints their size, and fails the build if there is too much.
 */
export const quickFirstScreen = (): Plugin => ({
  name: 'quick-first-screen',
  configResolved({ env }) {
    // A release for browsers may load these scripts of other companies.
    const theirs = [env.VITE_AD_SCRIPT, env.VITE_TAG_LIBRARY].filter((address) => /^https:/.test(address))
    scriptHosts = ["'self'", ...theirs.map((address) => new URL(address).origin)].join(' ')
  },
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle }) {
      const start = bundle ? scriptsOf(bundle, []) : new Map()
      // List the app's own script first, as the others are useless without it.
      const teams = bundle ? [...scriptsOf(bundle, MY_TEAMS)] : []
      const styles = teams.flatMap(([, chunk]) => [...(chunk.viteMetadata?.importedCss ?? [])])
      const script = opening([...teams.map(([file]) => file), ...styles].map((file) => `/${file}`))
      const hash = createHash('sha256').update(script).digest('base64')
      return {
        // Must come before the style sheets: a script after them waits until they have loaded.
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
