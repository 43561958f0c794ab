/** Notices are written in the web site's editor as whole pages; here they stand in one line or two. */
const steps: [RegExp, string][] = [
  [/&(?:amp;)?nbsp;/gi, ' '],
  [/<\/?(?:font|span)\b[^>]*>/gi, ''],
  // A paragraph that is bold as a whole stresses nothing.
  [/(<p\b[^>]*>\s*)<(strong|b)>(.*?)<\/\2>(\s*<\/p>)/gi, '$1$3$4'],
  [/<\/div>\s*<div\b[^>]*>/gi, '<br>'],
  [/<\/p>\s*<p\b[^>]*>/gi, '<br><br>'],
  [/<h\d\b[^>]*>\s*(.*?)\s*<\/h\d>(?:\s*<p\b[^>]*>\s*)?/gi, '<strong>$1</strong><br><br>'],
  [/^(?:\s|<(?:p|div)\b[^>]*>)+|(?:\s|<br>|<\/(?:p|div)>)+$/gi, ''],
]

export const announcementText = (markup: string): string =>
  steps.reduce((text, [pattern, replacement]) => text.replace(pattern, replacement), markup)
