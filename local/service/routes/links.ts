import { escape, page } from '../pages/html'
import { NEVER } from '../envelope'
import { pdf } from '../pages/pdf'
import type { Answer, Ask, Route } from '../types'

/** Pages for testing links: one for each kind of link that the app treats differently. */
export const routes: Route[] = [
  { method: 'GET', path: '/links', needs: 'open', answer: links },
  { method: 'GET', path: '/links/own', needs: 'open', answer: plain('A page of the game') },
  { method: 'GET', path: '/api/links', needs: 'open', answer: plain('A page of the blog') },
  { method: 'GET', path: '/links/foreign', needs: 'open', answer: plain('A page of somebody else') },
  { method: 'GET', path: '/links/never', needs: 'open', answer: () => ({ raw: '', status: NEVER }) },
  { method: 'GET', path: '/links/moved', needs: 'open', answer: moved },
  { method: 'GET', path: '/links/rules.pdf', needs: 'open', answer: rules },
  { method: 'GET', path: '/viewer', needs: 'open', answer: viewer },
]

function plain(title: string) {
  return (): Answer => ({ raw: page(title, '<p>You can close this page.</p>') })
}

function links({ headers }: Ask): Answer {
  return { raw: page('Links', linkList(`http://${headers.host}`)) }
}

/** Returns markup with a link to each test page. The controls can publish it as an announcement. */
export function linkList(url: string): string {
  const { hostname, port } = new URL(url)
  const links = {
    'own page': '/links/own',
    'blog page': `http://${hostname}:${Number(port) + 1}/api/links`,
    // For a browser, "localhost" and "127.0.0.1" are different web sites, although they are the same machine.
    'foreign page': `http://${hostname === 'localhost' ? '127.0.0.1' : 'localhost'}:${port}/links/foreign`,
    'page that never loads': '/links/never',
    'page that has moved': '/links/moved',
    document: '/links/rules.pdf',
  }
  return Object.entries(links)
    .map(([name, address]) => `<a href="${address}">${name}</a>`)
    .join(', ')
}

function moved(): Answer {
  return { raw: '', status: 302, headers: { Location: '/links/own' } }
}

function rules(): Answer {
  return {
    raw: pdf([
      'QOR Golf',
      'Official rules',
      '',
      'Six golfers, one cap, one point for every dollar they earn.',
    ]),
    type: 'application/pdf',
  }
}

function viewer({ params }: Ask): Answer {
  const address = params.get('url') ?? ''
  return { raw: page('Document viewer', `<p>Shows <b>${escape(address)}</b></p>`) }
}
