import { originOf } from '@/app/origins'
import { isRecord } from '@/app/readers'
import { useSettingsService } from '@/app/settings/SettingsService'
import { completeLinks, parseMarkup } from '@/components/markup/markup'
import { cleanHeadline, type NewsArticle } from '@/components/player/newsArticle'

/**
 * Converts a blog post to an article. Returns `undefined` if it has no title. `source` is the address it came from.
 */
export function readPost(post: unknown, source: string): NewsArticle | undefined {
  if (!isRecord(post) || !post.title) return undefined
  const id = String(post.id ?? '')
  const headline = cleanHeadline(post.title)
  return {
    id,
    headline,
    date: String(post.date ?? ''),
    teaser: readTeaser(String(post.excerpt ?? '')),
    content: readContent(String(post.content ?? ''), headline, source),
    url: id ? `${useSettingsService().blogUrl}/get_post/?id=${encodeURIComponent(id)}` : source,
    isBlog: true,
  }
}

function readTeaser(excerpt: string): string {
  const body = parseMarkup(excerpt)
  for (const link of body.querySelectorAll('a')) {
    if (/^\s*Continue/i.test(link.textContent!)) link.remove()
  }
  const [first, second] = body.children
  return (first?.tagName === 'P' && !second ? first : body).innerHTML.trim()
}

function readContent(content: string, headline: string, source: string): string {
  const body = parseMarkup(content)
  completeLinks(body, source)
  useSafeHost(body)
  for (const tag of ['a', 'p']) freePictures(body, tag)
  for (const element of body.querySelectorAll('p, a')) {
    if (!element.textContent!.trim() && !element.querySelector('img, audio')) element.remove()
  }
  dropHeadline(body, headline)
  return body.innerHTML.replace(/\$[\d,]+ Grand Prize\b/gi, 'League Championship').trim()
}

/** Older links in posts begin with "http:". Use "https:" where the blog itself does. */
function useSafeHost(body: HTMLElement): void {
  const origin = originOf(useSettingsService().blogUrl)
  if (!origin?.startsWith('https:')) return
  const former = origin.replace('https:', 'http:')
  for (const name of ['href', 'src']) {
    for (const element of body.querySelectorAll(`[${name}^="${former}/"]`)) {
      element.setAttribute(name, origin + element.getAttribute(name)!.slice(former.length))
    }
  }
}

/** Removes the paragraph or link around a picture, which only gets in the way. */
function freePictures(body: HTMLElement, tag: string): void {
  for (const picture of body.querySelectorAll(`${tag} > img:only-child`)) {
    const parent = picture.parentElement!
    if (parent.textContent!.trim()) continue
    if (tag === 'a') picture.classList.add(...parent.classList)
    parent.replaceWith(picture)
  }
}

/** Removes a title at the start of the text, since the screen shows it above. */
function dropHeadline(body: HTMLElement, headline: string): void {
  const first = body.firstElementChild
  if (!first || !/^(H\d|P)$/.test(first.tagName)) return
  if (wordsOf(first) === wordsOf(parseMarkup(headline))) first.remove()
}

const wordsOf = (element: Element) => cleanHeadline(element.textContent).replace(/[“”]/g, '"')
