/** The mail system takes only printable ASCII, so replace typographic quotes, accents and the like. */
export const plainText = (text: string): string =>
  text
    .replace(/[‘’‚′]/g, "'")
    .replace(/[“”„″]/g, '"')
    .replace(/[‐-―]/g, '-')
    .normalize('NFKD')
    .replace(/[^\t\n\r -~]/g, '')
    .trim()

/** Refuses a text that has none of the characters that the mail system takes: it would arrive empty. */
export const isWritable = (text: string) => (plainText(text) ? '' : 'Please use letters from A to Z')
