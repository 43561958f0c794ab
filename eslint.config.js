import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

// What stands on what, from the ground up; `a|b` share a floor. What each room is for: docs/architecture.md.
const rooms =
  `bridge app markup flash layout general game login usage links notify contact ads payment payment/cards
  payment/orders payment/stores payment/offers payment/checkout player live news player/pages reg guide
  splash|member|settings team team/period upgrade team/messages team/trade team/standings team/scores team/lineup
  startup`.match(/\S+/g)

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
    message: 'This room lies above: see "Rooms" in docs/architecture.md.',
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
