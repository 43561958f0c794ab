import { readFileSync } from 'node:fs'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'

/** The areas that docs/architecture.md lists, from the lowest to the highest. Each uses only those before it. */
const areas = readFileSync(new URL('docs/architecture.md', import.meta.url), 'utf8')
  .match(/^## Areas\n[^]*?```\n([^]*?)```/m)[1]
  .match(/^\S+/gm)
  .reverse()

const limit = (...patterns) => ['error', { patterns }]
const standIns = { group: ['**/local/**'], message: 'The app never imports the stand-ins.' }
const detours = { regex: '^\\.\\.?/.+/|^\\.\\./', message: 'Write "@/..." for a file of another folder.' }

/** The same for what is fetched late. A slash would end the pattern within a selector. */
const late = ({ regex, message }) => ({
  selector: `ImportExpression[source.value=/${regex.replaceAll('/', '\\x2F')}/]`,
  message,
})

/** Screens, which only the router opens, may use every area. */
const order = areas.map((area, place) => {
  const later = {
    regex: `^@/(components/)?((${areas.slice(place + 1).join('|')})(/|$)|.*Ctrl$)`,
    message: 'This area is above yours in docs/architecture.md.',
  }
  return {
    files: [`src/${area}/**`, `src/components/${area}/**`],
    ignores: ['**/[a-z]*.vue', '**/*Ctrl.ts'],
    rules: {
      'no-restricted-imports': limit(standIns, detours, later),
      'no-restricted-syntax': ['error', late(detours), late(later)],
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
