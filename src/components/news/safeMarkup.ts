import createPurifier from 'dompurify'

const purifier = createPurifier(window)

const rules = {
  ALLOWED_TAGS: [
    ...[
      'a',
      'abbr',
      'b',
      'blockquote',
      'br',
      'caption',
      'center',
      'cite',
      'code',
      'dd',
      'del',
      'div',
      'dl',
      'dt',
    ],
    ...[
      'em',
      'figcaption',
      'figure',
      'h1',
      'h2',
      'h3',
      'h4',
      'h5',
      'h6',
      'hr',
      'i',
      'ins',
      'li',
      'ol',
      'p',
      'pre',
    ],
    ...[
      'q',
      's',
      'small',
      'span',
      'strong',
      'sub',
      'sup',
      'table',
      'tbody',
      'td',
      'tfoot',
      'th',
      'thead',
      'time',
    ],
    ...['tr', 'u', 'ul', 'img', 'audio', 'source'],
  ],
  ALLOWED_ATTR: [
    'href',
    'src',
    'alt',
    'title',
    'width',
    'height',
    'colspan',
    'rowspan',
    'controls',
    'start',
    'class',
  ],
  ALLOW_DATA_ATTR: false,
  ALLOW_ARIA_ATTR: false,
  ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel|sms):|[^a-z]|[a-z+.-]+(?:[^a-z+.\-:]|$))/i,
  RETURN_DOM_FRAGMENT: true as const,
}

// The app's own style names would let outside markup pose as a part of the app; pictures are placed by theirs.
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName !== 'IMG') element.removeAttribute('class')
})

/** What may be shown of markup from outside: text, pictures, sound, and links that open. Nothing runs. */
export function safeMarkup(markup: string): DocumentFragment {
  return purifier.sanitize(markup, rules)!
}
