import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

/**
 * The folders of `src` and `src/components`, from the ground up. Each uses only those that come before it in this list,
 * so that no two need each other. `a|b` stand side by side and may use each other.
 */
const rooms = [
  'bridge', // the phone: one typed file for each native facility
  'app', // routes, requests, events, settings, cache stores, the server's clock, the live loop
  'markup', // texts with markup: the app's own, and cleaned ones from outside
  'flash', // notices at the top of a screen
  'layout', // page, tabs, windows, popups, form fields
  'general', // where the phone is, and which campaign led to the app
  'game', // the game's calendar: trading windows, periods, rounds
  'login', // the signed-in member, their teams, and what these may see
  'usage', // usage statistics and error reports
  'links', // opening addresses and documents
  'notify', // push messages, toasts, rating, newer versions
  'contact', // customer service
  'ads', // banners
  'payment', // products, money, types
  'payment/cards',
  'payment/orders', // orders on the device until their outcome is known
  'payment/stores', // the phone's own store, and which ways to pay there are
  'payment/offers', // what is for sale, and choosing it
  'payment/checkout', // from "Pay" to the receipt
  'player', // golfers and their tournaments, salary cap
  'live', // a period while it is played
  'news',
  'player/pages', // list, search and page of golfers, for browsing, trades and sign-up
  'reg', // signing up a team
  'guide', // rules, prizes and other pages to read
  'splash|member|settings', // start; the frame around signed-in screens, My Teams, account; settings
  'team', // the frame around one team's tabs, its lineup
  'team/period', // what scores and standings share
  'upgrade', // offers of a better package
  'team/messages',
  'team/trade',
  'team/standings',
  'team/scores',
  'team/lineup',
  'startup', // puts everything together
]

const limit = (...patterns) => ['error', { patterns }]
const standIns = { group: ['**/local/**'], message: 'The app never imports the stand-ins.' }
const detours = { regex: '^\\.\\.?/.+/|^\\.\\./', message: 'Write "@/..." for a file of another folder.' }

/** The same for what is fetched late. A slash would end the pattern within a selector. */
const late = ({ regex, message }) => ({
  selector: `ImportExpression[source.value=/${regex.replaceAll('/', '\\x2F')}/]`,
  message,
})

/** Each room uses only what lies below it. Screens, which only the router opens, may use every room. */
const order = rooms.map((room, floor) => {
  const above = {
    regex: `^@/(components/)?((${rooms.slice(floor + 1).join('|')})(/|$)|.*Ctrl$)`,
    message: 'This folder comes after yours in the list at the head of eslint.config.js.',
  }
  return {
    files: room.split('|').flatMap((name) => [`src/${name}/**`, `src/components/${name}/**`]),
    ignores: ['**/[a-z]*.vue', '**/*Ctrl.ts'],
    rules: {
      'no-restricted-imports': limit(standIns, detours, above),
      'no-restricted-syntax': ['error', late(detours), late(above)],
    },
  }
})

export default tseslint.config(
  {
    ignores: ['dist/', 'node_modules/', 'test-results/', 'playwright-report/', '.cache/', 'android/', 'ios/'],
  },
  ...tseslint.configs.recommended,
  ...vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    rules: {
      // The type checker sees undefined names, in templates too.
      'no-undef': 'off',
      'vue/multi-word-component-names': 'off',
      'vue/no-deprecated-slot-attribute': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      'no-restricted-imports': limit(standIns),
    },
  },
  ...order,
  {
    files: ['local/**', 'tests/**', 'scripts/**', '*.ts', 'src/**/*.test.ts'],
    rules: { 'no-restricted-imports': 'off', 'no-restricted-syntax': 'off' },
  },
)
