import type { Plugin } from 'vite'

/** Adds the scripted phone (`local/phone`) to the page, before the app's own script. Releases don't contain it. */
export const scriptedPhone = (): Plugin => ({
  name: 'scripted-phone',
  apply: (_config, { mode }) => mode !== 'production',
  transformIndexHtml: {
    order: 'pre',
    handler: () => [
      { tag: 'script', attrs: { type: 'module', src: '/local/phone/start.ts' }, injectTo: 'head-prepend' },
    ],
  },
})
