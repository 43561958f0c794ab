import { originOf } from '@/app/origins'

export interface Banner {
  image: { src: string; alt: string }
  /** A picture to request once when the banner is on the screen. The ad server counts that as a view. */
  pixel?: string
  /** The address that a tap opens. */
  link?: string
}

/** The badge that links to an explanation of the ad. */
const BADGE = /\/adchoices\/icon\.png$/i

/**
 * Takes picture, link and counting pixel from an ad server's markup. The markup itself never gets into the page, and
 * reading it neither loads nor runs anything.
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

/** Some banners count views with a script: `vu("https://…/view?…")`. The app requests only its address. */
const calledPixel = (markup: string) =>
  webAddress(/\bvu\(\s*(["'])(https?:[^"')]*\/view\?[^"')]*)\1\s*\)/.exec(markup)?.[2])

function webAddress(address?: string | null): string | undefined {
  const whole = address?.trim().replace(/^\/\//, 'https://') ?? ''
  return /^https?:/i.test(whole) && originOf(whole) ? whole : undefined
}
