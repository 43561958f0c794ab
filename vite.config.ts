import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { scriptedPhone } from './scripts/phone-plugin.ts'
import { quickFirstScreen } from './scripts/first-screen-plugin.ts'
import { freshServices } from './scripts/fresh-services-plugin.ts'
import { runsOnOldSystems } from './scripts/systems-plugin.ts'
import { iconsWithTheirScreens } from './scripts/icons-plugin.ts'

/**
 * Ionic's heavy components (menu, refresher, modal, date picker) are written as bare elements, `<ion-menu>`. The file that
 * uses one defines it: `import { defineCustomElement } from '@ionic/core/components/ion-menu.js'`. Taken as `IonMenu` from
 * `@ionic/vue`, it would load before the first screen. Keep `@ionic/core` at exactly the version that `@ionic/vue` asks for:
 * with two copies, components don't know whether the phone is an iPhone.
 */
const isCustomElement = (tag: string) => tag.startsWith('ion-')

/** Ionic's source map names files that its package lacks. Vite would warn about them in each run of the tests. */
const withoutSourceMap = (file: RegExp): Plugin => ({
  name: 'without-source-map',
  apply: () => !!process.env.VITEST,
  load: (id) => (file.test(id) ? readFileSync(id, 'utf8') : undefined),
})

// Mode "production" makes the release in dist/. Mode "desk" is what `npm start` and the journeys run:
// the same app, with the scripted phone at hand.
export default defineConfig(({ mode }) => ({
  plugins: [
    // Import a style sheet that several components share in their scripts: `<style src>` of the same file in two
    // components makes some builds fail.
    vue({
      // Pictures are named by their address ("/img/logo.png"), and stay addresses.
      template: { compilerOptions: { isCustomElement }, transformAssetUrls: { includeAbsolute: false } },
    }),
    scriptedPhone(),
    iconsWithTheirScreens(),
    quickFirstScreen(),
    runsOnOldSystems(),
    freshServices(),
    withoutSourceMap(/@ionic.vue.dist.index\.js$/),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: {
    target: ['safari15.5', 'chrome111', 'firefox121'],
    outDir: mode === 'production' ? 'dist' : '.cache/app',
    emptyOutDir: true,
    // The notices of the open-source code in the app, which most of its licenses ask for.
    license: { fileName: 'licenses.json' },
    rolldownOptions: {
      // Without this hint every component of the set is kept, used or not: three times the script.
      treeshake: {
        moduleSideEffects: [{ test: /@ionic.core.components/, sideEffects: false }],
        manualPureFunctions: ['defineComponent'],
      },
    },
  },
  test: {
    environment: 'happy-dom',
    setupFiles: ['tests/setup.ts'],
    include: ['src/**/*.test.ts', 'local/**/*.test.ts'],
    restoreMocks: true,
    // A process and a page for each file would take longer than the tests. tests/setup.ts clears up after each file.
    isolate: false,
    // Capacitor looks only once whether it runs in an app. So load it anew for each file, like the app's own code.
    server: { deps: { inline: [/node_modules.(@cap|capacitor)/] } },
    // A busy machine is no fault of the app.
    testTimeout: 30_000,
    hookTimeout: 60_000,
  },
}))
