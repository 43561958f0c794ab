// npm test: types, style, units, then journeys through the built app in a browser.
import { findBrowser, install, run, stop } from './common.mjs'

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
  if (name === 'Journeys') {
    process.env.CHROMIUM =
      (await findBrowser()) ??
      stop(
        'All else has passed. The journeys need Chromium or Chrome: install it, or name its program in CHROMIUM.',
      )
  }
  if (!run(program, ...args)) {
    console.error(`\n${name} failed.`)
    process.exit(1)
  }
}
