import { useGameService } from '@/components/game/GameService'
import { parseMarkup } from '@/components/markup/markup'

/** Where a link in an article leads: golfers and the sign-up have their own screens in the app. */
export function articleLink(link: string, gamePath = '', isRegistration = false): string {
  const place = gamePath ? link.indexOf(gamePath) : -1
  if (place < 0) return link
  const rest = link.slice(place + gamePath.length)
  // The link leads to the game's home page or to its sign-up.
  if (rest.length <= 1 || rest.startsWith('/register')) {
    return isRegistration ? '#/member/reg/newteam' : '#/member/about'
  }
  const [, golfer] = /^\/player\/(\d+)\b/.exec(rest) ?? []
  return golfer ? `#/member/players/player/${golfer}/news` : link
}

/** The article's text without the heading that the web site adds, since the screen shows the title. */
export function articleText(content = ''): string {
  const game = useGameService()
  const body = parseMarkup(content)
  for (const heading of body.querySelectorAll('h5')) {
    if (heading.attributes.length) continue
    heading.remove()
    break
  }
  for (const link of body.querySelectorAll('a[href]')) {
    const address = link.getAttribute('href')!
    link.setAttribute('href', articleLink(address, game.getDetails().url, !!game.isRegistration()))
  }
  return body.innerHTML
}
