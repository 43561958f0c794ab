import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { scriptedPhone } from './scripts/phone-plugin.ts'
import { scriptSizes } from './scripts/sizes-plugin.ts'

/** The page has the app's colours before any of its files has come. */
const firstPaint = (): Plugin => ({
  name: 'first-paint',
  transformIndexHtml: () => [
    { tag: 'style', children: readFileSync('src/theme/first-paint.css', 'utf8'), injectTo: 'head' },
  ],
})

// Mode "production" makes the release in dist/. Mode "desk" is what `npm start` and the journeys run:
// the same app, with the scripted phone at hand.
export default defineConfig(({ mode }) => ({
  plugins: [vue(), firstPaint(), scriptedPhone(), scriptSizes()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: {
    target: 'es2022',
    outDir: mode === 'production' ? 'dist' : '.cache/app',
    emptyOutDir: true,
    rolldownOptions: {
      // Without this hint every component of the set is kept, used or not: three times the script.
      treeshake: { moduleSideEffects: [{ test: /@ionic.core.components/, sideEffects: false }] },
    },
  },
  test: {
    environment: 'happy-dom',
    setupFiles: ['tests/setup.ts'],
    include: ['src/**/*.test.ts', 'local/**/*.test.ts'],
    restoreMocks: true,
  },
}))
