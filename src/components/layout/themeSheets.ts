import { broadcast } from '@/app/events'
import { logger } from '@/app/logger'

const log = logger('DisplayModeService')

/** Optional style sheets, `css/<name>.css`, by the code of the key that switches them. The app has none today. */
export const themes: Record<number, string> = {}

export const themeNames = (): string[] => Object.values(themes).filter(Boolean)

const linkOf = (name: string) => document.querySelector<HTMLLinkElement>(`link[href*="${name}.css"]`)

/** True while the style sheet is in the page, false while it isn't, undefined for an unknown name. */
export function hasTheme(name: string): boolean | undefined {
  if (linkOf(name)) return true
  return themeNames().includes(name) ? false : undefined
}

/** Adds or removes a theme's style sheet. Returns true if it was added. */
export function toggleTheme(name: string): boolean {
  const link = linkOf(name)
  if (link) {
    link.remove()
    document.body.classList.remove(`theme-${name}`)
    broadcast('app:theme', name)
    return false
  }
  const sheet = document.createElement('link')
  Object.assign(sheet, { rel: 'stylesheet', media: 'screen', href: `css/${name}.css` })
  sheet.addEventListener('load', () => {
    document.body.classList.add(`theme-${name}`)
    broadcast('app:theme', name)
  })
  sheet.addEventListener('error', () => {
    sheet.remove()
    for (const [key, theme] of Object.entries(themes)) if (theme === name) delete themes[Number(key)]
    log.warn(`[MODE] Error loading theme: ${name}!`)
    broadcast('app:theme', name)
  })
  document.head.append(sheet)
  return true
}
