import { originOf } from '@/app/origins'

export interface Banner {
  image: { src: string; alt: string }
  /** Asked for once, when the banner shows: so the ad server counts it. */
  pixel?: string
  /** Where a tap leads. */
  link?: string
}

/** The badge that tells why an ad is shown. */
const BADGE = /\/adchoices\/icon\.png$/i

/**
 * Takes from an ad server's markup what we show ourselves: picture, link, and the pixel that counts the view. Nothing
 * of the markup gets into the page, and reading it neither loads nor runs anything.
 */
export function parseBanner(markup: string): Banner | undefined {
  const page = new DOMParser().parseFromString(markup, 'text/html')
  const images = [...page.querySelectorAll('img')]
    .map((element) => ({
      src: webAddress(element.getAttribute('src')),
      alt: element.getAttribute('alt') ?? '',
    }))
    .filter((image): image is Banner['image'] => Boolean(image.src && !BADGE.test(image.src)))
  const [image, ...others] = images
  if (!image) return undefined
  const pixel = others.find(({ src }) => src.includes('measurement'))?.src ?? calledPixel(markup)
  return { image, pixel, link: webAddress(page.querySelector('a')?.getAttribute('href')) }
}

/** Some banners count their view by a script: `vu("https://…/view?…")`. Its address is all that we need. */
const calledPixel = (markup: string) =>
  webAddress(/\bvu\(\s*(["'])(https?:[^"')]*\/view\?[^"')]*)\1\s*\)/.exec(markup)?.[2])

function webAddress(address?: string | null): string | undefined {
  const whole = address?.trim().replace(/^\/\//, 'https://') ?? ''
  return /^https?:/i.test(whole) && originOf(whole) ? whole : undefined
}
