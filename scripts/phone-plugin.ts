import type { Plugin } from 'vite'

/**
 * Lays the scripted phone into the page, before the app's own script. A release, which is built in the
 * mode "production", does not contain it.
 */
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
