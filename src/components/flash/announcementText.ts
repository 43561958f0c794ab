/** Notices are written as whole pages in the web site's editor. These steps shorten their markup to a line or two. */
const steps: [RegExp, string][] = [
  [/&(?:amp;)?nbsp;/gi, ' '],
  [/<\/?(?:font|span)\b[^>]*>/gi, ''],
  // Remove the bold style if the whole paragraph is bold.
  [/(<p\b[^>]*>\s*)<(strong|b)>(.*?)<\/\2>(\s*<\/p>)/gi, '$1$3$4'],
  [/<\/div>\s*<div\b[^>]*>/gi, '<br>'],
  [/<\/p>\s*<p\b[^>]*>/gi, '<br><br>'],
  [/<h\d\b[^>]*>\s*(.*?)\s*<\/h\d>(?:\s*<p\b[^>]*>\s*)?/gi, '<strong>$1</strong><br><br>'],
  [/^(?:\s|<(?:p|div)\b[^>]*>)+|(?:\s|<br>|<\/(?:p|div)>)+$/gi, ''],
]

export const announcementText = (markup: string): string =>
  steps.reduce((text, [pattern, replacement]) => text.replace(pattern, replacement), markup)
