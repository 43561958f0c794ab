/*
 * Runs parseBanner on small pieces of ad markup and compares the whole result. The first picture
 * left after filtering becomes the banner, a later one can only be the pixel, and an address that
 * isn't a web address counts as none.
 */
import { expect, it } from 'vitest'
import { parseBanner } from './parseBanner'

const image = '<img src="https://ads.example/b.png" alt="Putters" onload=steal()>'
const banner = { src: 'https://ads.example/b.png', alt: 'Putters' }
const link = 'https://shop.example/'

it.each([
  ['a linked picture', `<a href="${link}">${image}</a>`, { image: banner, link }],
  ['a first link without an address', `<a>${image}</a><a href="${link}">More</a>`, { image: banner }],
  ['a link that runs something', `<a href="javascript:steal()">${image}</a>`, { image: banner }],
  [
    'a pixel behind another picture',
    `${image}<img src="//t.example/1"><img src="//t.example/measurement?b=1">`,
    { image: banner, pixel: 'https://t.example/measurement?b=1' },
  ],
  [
    'a view that a script would count',
    `${image}<script>vu("https://t.example/view?b=1")</script>`,
    { image: banner, pixel: 'https://t.example/view?b=1' },
  ],
  ['nothing but the badge', '<img src="https://ads.example/AdChoices/icon.png">', undefined],
  ['a picture that is none', '<img src="javascript:steal()"><img src="">', undefined],
  ['nothing', ' ', undefined],
])('takes from markup with %s only what is shown', (_, markup, expected) => {
  // toEqual treats a missing key like an undefined one, so a row that expects only an image also
  // demands that link and pixel stay undefined.
  expect(parseBanner(markup)).toEqual(expected)
})
