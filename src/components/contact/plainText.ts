/** Letters and signs that don't lose their marks by themselves, as "é" does. */
const plain: Record<string, string> = {
  ...{ ø: 'o', Ø: 'O', æ: 'ae', Æ: 'AE', œ: 'oe', Œ: 'OE', ß: 'ss', ẞ: 'SS', ł: 'l', Ł: 'L', ı: 'i' },
  ...{ đ: 'd', Đ: 'D', ð: 'd', Ð: 'D', þ: 'th', Þ: 'Th', ħ: 'h', Ħ: 'H', ŧ: 't', Ŧ: 'T' },
  ...{ '⁄': '/', '÷': '/', '×': 'x', '−': '-', '€': 'EUR ', '£': 'GBP ' },
}

/** The mail system takes only printable ASCII, so replace typographic quotes, accents and the like. */
export const plainText = (text: string): string =>
  text
    .replace(/[‘’‚′´ʻʼ]/g, "'")
    .replace(/[“”„″«»]/g, '"')
    .replace(/[‐-―]/g, '-')
    // "5½" becomes "5 1/2", not "51/2", and "10²" becomes "10^2".
    .replace(/(\d)(?=[¼-¾⅐-⅞])/g, '$1 ')
    .replace(/(\d)(?=[²³])/g, '$1^')
    .normalize('NFKD')
    .replace(/[^\0-~]/g, (sign) => plain[sign] ?? '')
    .replace(/[^\t\n\r -~]/g, '')
    .trim()

/** Refuses a text that would arrive without some of its letters, figures or amounts. Only pictures may get lost. */
export function isWritable(text: string): string {
  const special = text.match(/[^\0-~]/gu) ?? []
  const lost = special.find((sign) => /[\p{L}\p{N}\p{Sc}\p{Sm}]/u.test(sign) && !plainText(sign))
  if (lost) return `Please use A to Z, not “${lost}”`
  return plainText(text) ? '' : 'Please use letters from A to Z'
}
