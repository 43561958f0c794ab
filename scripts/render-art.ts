// `npx tsx scripts/render-art.ts` draws the app's icons and pictures from the drawings in `art/`. Needs a browser.
import { readFileSync, writeFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { findBrowser } from './browser.mjs'
import { palettePng } from './palette-png'

interface Picture {
  drawing: string
  file: string
  /** Width of the picture, in pixels. */
  width: number
  height: number
  /** If set, the picture shows only this half of the drawing. */
  half?: 'left' | 'right'
  /** How much of the picture's width the drawing takes, from 0 to 1. The rest is background. */
  share?: number
  ground?: string
}

const ORANGE = '#f6a150'
const NIGHT = '#0c0703'

/** Android needs its icons in five sizes. The numbers are the scale of each. */
const densities = Object.entries({ mdpi: 1, hdpi: 1.5, xhdpi: 2, xxhdpi: 3, xxxhdpi: 4 })
const android = 'android/app/src/main/res'
const launcher = densities.flatMap(([density, scale]): Picture[] => {
  const [whole, layer] = [48 * scale, 108 * scale]
  const folder = `${android}/mipmap-${density}`
  return [
    { drawing: 'logo', file: `${folder}/ic_launcher.png`, width: whole, height: whole },
    // Android crops this icon to a shape of its own, and shows at least a circle of 66 of its 108 units. With `share`
    // 0.67, the whole Q of the logo fits into the circle.
    {
      drawing: 'icon',
      file: `${folder}/ic_launcher_foreground.png`,
      width: layer,
      height: layer,
      share: 0.67,
      ground: ORANGE,
    },
  ]
})

const ios = 'ios/App/App/Assets.xcassets'

const pictures: Picture[] = [
  { drawing: 'icon', file: 'public/img/icon.png', width: 512, height: 512 },
  { drawing: 'logo', file: 'public/img/logo.png', width: 96, height: 96 },
  { drawing: 'golfer', file: 'public/img/photos/blank_wide.jpg', width: 160, height: 160 },
  { drawing: 'background', file: 'public/img/background.png', width: 1600, height: 1600 },
  { drawing: 'splash', file: 'public/img/splash_left.png', width: 600, height: 1340, half: 'left' },
  { drawing: 'splash', file: 'public/img/splash_right.png', width: 600, height: 1340, half: 'right' },
  { drawing: 'splash_wide', file: 'public/img/splash_wide_left.png', width: 1080, height: 900, half: 'left' },
  {
    drawing: 'splash_wide',
    file: 'public/img/splash_wide_right.png',
    width: 1080,
    height: 900,
    half: 'right',
  },

  ...launcher,
  // Android shows only a circle in the middle of this picture, two thirds as wide. So the logo takes `share` 0.66.
  {
    drawing: 'logo',
    file: `${android}/drawable-xxhdpi/splash_logo.png`,
    width: 864,
    height: 864,
    share: 0.66,
  },
  { drawing: 'icon', file: `${ios}/AppIcon.appiconset/AppIcon-512@2x.png`, width: 1024, height: 1024 },
  // As large as the largest iPad's screen. A smaller picture would be enlarged and look blurred.
  {
    drawing: 'logo',
    file: `${ios}/Splash.imageset/splash.png`,
    width: 2732,
    height: 2732,
    share: 0.12,
    ground: NIGHT,
  },
]

const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage()

for (const { drawing, file, width, height, half, share = 1, ground } of pictures) {
  const source = `data:image/svg+xml;base64,${readFileSync(`art/${drawing}.svg`, 'base64')}`
  const jpeg = file.endsWith('.jpg')
  const drawn = await page.evaluate(
    async ({ source, width, height, half, share, ground, jpeg }) => {
      const image = new Image()
      image.src = source
      await image.decode()
      const canvas = document.createElement('canvas')
      Object.assign(canvas, { width, height })
      const paper = canvas.getContext('2d')!
      if (ground) {
        paper.fillStyle = ground
        paper.fillRect(0, 0, width, height)
      }
      const edge = ((1 - share) / 2) * width
      const left = half === 'right' ? -width : edge
      paper.drawImage(image, left, edge, (half ? 2 : 1) * width * share, height * share)
      if (jpeg) return canvas.toDataURL('image/jpeg', 0.8).split(',')[1]!
      const { data } = paper.getImageData(0, 0, width, height)
      let text = ''
      for (let at = 0; at < data.length; at += 32768)
        text += String.fromCharCode(...data.subarray(at, at + 32768))
      return btoa(text)
    },
    { source, width, height, half, share, ground, jpeg },
  )
  const bytes = Buffer.from(drawn, 'base64')
  const content = jpeg ? bytes : palettePng(width, height, bytes)
  writeFileSync(file, content)
  console.log(`${file}: ${(content.length / 1000).toFixed(1)} kB`)
}
await browser.close()
