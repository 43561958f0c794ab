import DOMPurify from 'dompurify'

const rules = {
  ALLOWED_TAGS: (
    'a abbr audio b blockquote br caption center cite code dd del div dl dt em figcaption figure h1 h2 h3 h4 h5 h6 ' +
    'hr i img ins li ol p pre q s small source span strong sub sup table tbody td tfoot th thead time tr u ul'
  ).split(' '),
  ALLOWED_ATTR: 'alt class colspan controls height href rowspan src start title width'.split(' '),
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  // Only addresses without a scheme, or with one of these schemes.
  ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel|sms):|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
  RETURN_DOM_FRAGMENT: true as const,
}

/**
 * Cleans markup from outside. Text, pictures, sound and links stay; scripts and the like go. A picture without a host
 * gets the site's.
 */
export function safeMarkup(markup: string, site: string): DocumentFragment {
  const content = DOMPurify.sanitize(markup, rules)!
  for (const link of content.querySelectorAll('a:not([href])')) link.replaceWith(...link.childNodes)
  for (const element of content.querySelectorAll('[class]')) {
    // With the app's own class names, markup from outside could look like a part of the app.
    element.className = element.className
      .split(/\s+/)
      .filter((name) => /^align\w+$/.test(name))
      .join(' ')
  }
  for (const element of content.querySelectorAll('[src]')) {
    element.setAttribute('src', absolute(element.getAttribute('src')!, site))
  }
  return content
}

function absolute(source: string, site: string): string {
  try {
    return new URL(source, `${site}/`).href
  } catch {
    return ''
  }
}
