// `npm test`: checks types, style and format, runs the unit tests, then the journeys through the built app in a
// browser.
import { install, run, stop } from './common.mjs'

install()

// These print only what is wrong, so they can run at once.
const checks = [
  ['Types', 'vue-tsc', '--noEmit'],
  ['Style', 'eslint', '.', '--max-warnings', '0'],
  ['Format', 'prettier', '--check', '--log-level', 'warn', '.'],
]
console.log('\n== Types, style, format')
const passed = await Promise.all(checks.map(([, program, ...args]) => run(program, ...args)))
const failed = checks.filter((_, index) => !passed[index]).map(([name]) => name)
if (failed.length) stop(`${failed.join(', ')} failed.`)

const steps = [
  ['Units', 'vitest', 'run'],
  ['Build', 'vite', 'build', '--mode', 'desk', '--logLevel', 'warn'],
  ['Journeys', 'playwright', 'test'],
]
for (const [name, program, ...args] of steps) {
  console.log(`\n== ${name}`)
  if (name === 'Journeys') await needBrowser()
  if (!(await run(program, ...args))) stop(`${name} failed.`)
}

async function needBrowser() {
  // Import this file only now: it needs Playwright, which `install()` may just have installed.
  const { browserStarts, installBrowser } = await import('./browser.mjs')
  if (await browserStarts()) return
  const named = process.env.CHROMIUM
  if (named)
    stop(`All but the journeys has passed. CHROMIUM is "${named}", which doesn't start as a browser.`)
  await installBrowser()
  if (await browserStarts()) return
  stop(
    'All but the journeys has passed. They need a browser: install Chrome, run "npx playwright install --with-deps ' +
      'chromium", or name the program of a Chromium in CHROMIUM. Then run this again.',
  )
}
