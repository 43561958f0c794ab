import * as icons from 'ionicons/icons'
import type { Plugin } from 'vite'

const ICON = '\0icon:'

/**
 * Makes each icon a file of its own, which is loaded with the screens that show it. Otherwise all icons would be in
 * one file, and the first screen would load them all.
 */
export const iconsWithTheirScreens = (): Plugin => ({
  name: 'icons-with-their-screens',
  apply: 'build',
  enforce: 'post',
  resolveId: (id) => (id.startsWith(ICON) ? id : undefined),
  load: (id) =>
    id.startsWith(ICON)
      ? `export default ${JSON.stringify((icons as Record<string, string>)[id.slice(ICON.length)])}`
      : undefined,
  transform: (code) => {
    if (!code.includes('ionicons/icons')) return undefined
    const imports = /import\s*\{([^}]*)\}\s*from\s*["']ionicons\/icons["'];?/g
    return {
      code: code.replace(imports, (_, names: string) =>
        names
          .split(',')
          .map((name) => name.trim())
          .filter(Boolean)
          .map((name) => {
            const [icon, local = icon] = name.split(/\s+as\s+/)
            return `import ${local} from ${JSON.stringify(ICON + icon)};`
          })
          .join(''),
      ),
      map: null,
    }
  },
})
