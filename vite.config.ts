import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  build: {
    target: 'es2022',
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
})
