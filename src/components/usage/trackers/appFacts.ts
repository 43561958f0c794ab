import type { Source } from '@/app/settings/installSource'

const installers: Partial<Record<Source, string>> = {
  Amazon: 'com.amazon.venezia',
  Google: 'com.android.vending',
  Samsung: 'com.sec.android.app.samsungapps',
  Android: 'com.qorvanta.mobile',
  iOS: 'com.apple.itunes',
  Windows: 'com.windows.phone',
}

/** The analytics service's name for the store that installed the app. */
export const installerId = (source: Source) => installers[source] ?? 'com.qorvanta.www'

/** The game's path on the web site, derived from the app's bundle id, and that page's title. */
export function appHome(id: string, appname: string): { path: string; title: string } {
  const [group = '', game = ''] = id.split('.').slice(-2)
  const everyGame = !game || game.toLowerCase() === 'seasonpass'
  const wholeSport = group.toLowerCase() === 'qorvanta'
  const path = everyGame ? '/' : wholeSport ? `/${game}/` : `/${group}/${game}/`
  const sport = everyGame || wholeSport ? 'Sports' : group[0]!.toUpperCase() + group.slice(1).toLowerCase()
  const maker = /\bcollege/.test(path) ? 'College' : 'Qorvanta'
  return { path, title: `${maker} Fantasy ${sport} - ${appname}${gameTitle(path)}` }
}

export const gameTitle = (idOrPath: string) => (idOrPath.includes('razevivez') ? ' Razevi Vez' : '')
