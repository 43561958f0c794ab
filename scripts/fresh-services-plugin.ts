import type { Plugin } from 'vite'

/**
 * For `npm run dev`: reloads the page when a script changes, except for controllers of screens. Otherwise services
 * would go on running with their old code.
 */
export const freshServices = (): Plugin => ({
  name: 'fresh-services',
  apply: 'serve',
  hotUpdate({ file, modules }) {
    if (!/\/src\/.*\.ts$/.test(file) || /Ctrl\.ts$/.test(file) || !modules.length) return
    this.environment.hot.send({ type: 'full-reload' })
    return []
  },
})
