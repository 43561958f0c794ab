/** Mail takes printable ASCII alone: what phones type by themselves and accents are written plainly. */
export const plainText = (text: string): string =>
  text
    .replace(/[‘’‚′]/g, "'")
    .replace(/[“”„″]/g, '"')
    .replace(/[‐-―]/g, '-')
    .normalize('NFKD')
    .replace(/[^\t\n\r -~]/g, '')
    .trim()

/** For a field that may not arrive empty. */
export const isWritable = (text: string) => (plainText(text) ? '' : 'Please use letters from A to Z')
