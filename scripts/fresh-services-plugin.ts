import type { Plugin } from 'vite'

/** A service lives as long as the page: in `npm run dev` a change of one loads the page anew. */
export const freshServices = (): Plugin => ({
  name: 'fresh-services',
  apply: 'serve',
  hotUpdate({ file, modules }) {
    if (!/\/src\/.*\.ts$/.test(file) || /Ctrl\.ts$/.test(file) || !modules.length) return
    this.environment.hot.send({ type: 'full-reload' })
    return []
  },
})
