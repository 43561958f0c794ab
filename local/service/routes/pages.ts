import { page } from '../pages/html'
import type { Answer, Ask, Route, World } from '../types'

/** Pages that a browser opens. Most share their path with data, which is asked for with `l` "json". */
export const routes: Route[] = [
  { method: 'GET', path: '/mobile', needs: 'open', answer: newVersion },
  { method: 'GET', path: '/golf/razevivez/*', needs: 'open', when: isVisit, answer: plain },
]

/** Where neither an address nor a file of the app claims the path. */
export const lastResort: Route[] = [
  { method: 'GET', path: '/*', needs: 'open', when: isVisit, answer: plain },
]

export function isVisit({ params, headers }: Ask): boolean {
  return params.get('l') !== 'json' && !!headers.accept?.includes('text/html')
}

function newVersion(): Answer {
  return {
    raw: page(
      'A new version is ready',
      '<p>Version 23.09.01 brings quicker live scores.</p><p><button>Install</button></p>',
    ),
  }
}

/** The article of that address, else its title alone. */
function plain({ path }: Ask, world: World): Answer {
  const article = world.gameNews.find(({ url }) => url === path || url === `${path}/`)
  if (article) return { raw: page(article.headline, article.body) }
  const name = path.split('/').at(-1)!.replace(/\W+/g, ' ').trim()
  return {
    raw: page(name ? name[0]!.toUpperCase() + name.slice(1) : 'QOR Golf', '<p>You can close this page.</p>'),
  }
}
