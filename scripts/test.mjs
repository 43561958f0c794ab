// npm test: types, style, units, then journeys through the built app in a browser.
import { findBrowser, install, run } from './common.mjs'

install()
process.env.CHROMIUM = findBrowser()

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
  if (!run(program, ...args)) {
    console.error(`\n${name} failed.`)
    process.exit(1)
  }
}
