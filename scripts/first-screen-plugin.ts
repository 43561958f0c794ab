import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

/**
 * The files of the screen My Teams: its frame, the screen itself, and the code that cleans the markup of its news.
 */
const MY_TEAMS = [/member\/(index|teams)\.vue$/, /safeMarkup\.ts$/]
/** The code of popups. My Teams loads it a moment later, but it counts for the limit. */
const LATER = /ion-alert\.js$/

/** The most compressed script, in bytes, that a phone may have to load before it can show a screen. */
const limits: [screen: string, files: RegExp[], limit: number][] = [
  ['First screen', [], 150_000],
  ['My Teams', [...MY_TEAMS, LATER], 210_000],
]

/** Returns the app's first script, the scripts that contain these files, and all that they import. */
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

/** Returns the inline script that runs before the page shows anything. It loads `files`. */
const opening = (files: string[]) =>
  readFileSync('src/theme/first-paint.js', 'utf8').replace("'FILES'", JSON.stringify(files))

let scriptHosts = "'self'"

/**
 * Makes the first screen appear sooner: the page contains its first style and script, and loads all files of the
 * screen at once instead of one after the other. The build fails if they are too large.
 */
export const quickFirstScreen = (): Plugin => ({
  name: 'quick-first-screen',
  configResolved({ env }) {
    // Releases for browsers may load scripts for ads and statistics from other companies. Allow only these hosts.
    const theirs = [env.VITE_AD_SCRIPT, env.VITE_TAG_LIBRARY].filter((address) => /^https:/.test(address))
    scriptHosts = ["'self'", ...theirs.map((address) => new URL(address).origin)].join(' ')
  },
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle }) {
      const start = bundle ? scriptsOf(bundle, []) : new Map()
      // The app's own script comes first, because the others are useless without it.
      const teams = bundle ? [...scriptsOf(bundle, MY_TEAMS)] : []
      const styles = teams.flatMap(([, chunk]) => [...(chunk.viteMetadata?.importedCss ?? [])])
      const script = opening([...teams.map(([file]) => file), ...styles].map((file) => `/${file}`))
      const hash = createHash('sha256').update(script).digest('base64')
      return {
        // Put the script before the style sheets. After them, it would wait until they have loaded.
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
