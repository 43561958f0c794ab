// npm test: types, style, units, then journeys through the built app in a browser.
import { install, run, stop } from './common.mjs'

install()

const steps = [
  ['Types', 'vue-tsc', '--noEmit'],
  ['Style', 'eslint', '.', '--max-warnings', '0'],
  ['Format', 'prettier', '--check', '--log-level', 'warn', '.'],
  ['Units', 'vitest', 'run'],
  ['Build', 'vite', 'build', '--mode', 'desk', '--logLevel', 'warn'],
  ['Journeys', 'playwright', 'test'],
]
for (const [name, program, ...args] of steps) {
  console.log(`\n== ${name}`)
  if (name === 'Journeys') await needBrowser()
  if (!run(program, ...args)) stop(`${name} failed.`)
}

async function needBrowser() {
  // Loaded here, as Playwright may have been missing before `install()`.
  const { findBrowser, installBrowser } = await import('./browser.mjs')
  if (!findBrowser()) installBrowser()
  if (findBrowser()) return
  stop(
    'All but the journeys has passed. They need a browser: run "npx playwright install chromium", or name the program of ' +
      'a Chromium or Chrome in CHROMIUM, and run this again.',
  )
}
