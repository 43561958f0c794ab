import { build } from 'vite'
import { expect, notices, shown, test } from './app'

// Turn off the page's security policy. It would block scripts that the cleaner has missed, and the test would pass
// all the same.
test.use({ bypassCSP: true })

/**
 * Builds the code that cleans markup from outside. The test runs it in a real browser, because the simulated one of
 * the unit tests reads markup differently.
 */
async function cleaner(): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      lib: { entry: 'src/components/markup/safeMarkup.ts', formats: ['iife'], name: 'cleaner' },
    },
  })
  const [{ output }] = built as { output: { code: string }[] }[]
  return output[0]!.code
}

const cases = [
  ['Now <script>ran()</script>closed', 'Now closed'],
  ['<b onclick="ran()" style="position:fixed">Now</b>', '<b>Now</b>'],
  ['<a href="javascript:ran()">Prizes</a>', 'Prizes'],
  ['<a href=" java\nscript:ran()">Prizes</a>', 'Prizes'],
  ['<a href="data:text/html,<script>ran()</script>">Prizes</a>', 'Prizes'],
  ['<a data-run="promptForUpgrade">Upgrade</a>', 'Upgrade'],
  ['<iframe src="https://a.example"></iframe><form><input name="password">Sign in</form>', 'Sign in'],
  ['<svg><animate onbegin="ran()" attributeName="x"></svg>', ''],
  [
    '<a href="#/member/teams" class="toast" target="_top">Teams</a>',
    '<a href="#/member/teams" class="">Teams</a>',
  ],
  ['<a href="mailto:help@a.example">Write</a>', '<a href="mailto:help@a.example">Write</a>'],
  [
    '<img src="x" onerror="ran()" class="alignleft toast">',
    '<img src="https://site.example/x" class="alignleft">',
  ],
]

test('markup from the server is shown, but scripts in it never run', async ({ page }) => {
  let ran = false
  await page.exposeFunction('ran', () => (ran = true))
  await page.addScriptTag({ content: await cleaner() })
  for (const [markup, shown] of cases) {
    const found = await page.evaluate((text) => {
      const { cleaner } = window as unknown as { cleaner: { safeMarkup(...texts: string[]): Node } }
      document.body.replaceChildren(cleaner.safeMarkup(text, 'https://site.example'))
      for (const element of document.body.querySelectorAll('*')) (element as HTMLElement).click?.()
      return document.body.innerHTML
    }, markup!)
    expect.soft(found, markup).toBe(shown)
  }
  await page.waitForTimeout(100)
  expect(ran).toBe(false)
})

test('scripts in replies and addresses never run in the app', async ({ page, open, signIn, game }) => {
  let ran = false
  await page.exposeFunction('hacked', () => (ran = true))
  await game.control('fault', { path: '/scripts/registerform.cgi', kind: 'script' })
  await open('/auth/login')
  await expect(notices(page)).toHaveText('Week moved.More')
  await game.control('reset', { scene: 'live' })
  await signIn('rowan')
  await open(`/member/team/1501/boxscore/confirm/${encodeURIComponent('<img src=x onerror=hacked()>')}`)
  await expect(shown(page).getByText('Week 12 Scores')).toBeVisible()
  await expect(page.getByText('hacked')).toHaveCount(0)
  expect(ran).toBe(false)
})
