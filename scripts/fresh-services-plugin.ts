import type { Plugin } from 'vite'

/**
 * Services keep running with their old code when a module is replaced under them, so in `npm run dev` a change to any
 * script but a screen's controller reloads the page.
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
