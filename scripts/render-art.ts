// npx tsx scripts/render-art.ts: draws the app's pictures from art/ anew. Needs Chromium.
import { readFileSync, writeFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { palettePng } from './palette-png'

interface Picture {
  drawing: string
  file: string
  /** Of the file, in pixels. */
  width: number
  height: number
  /** The half to take of a drawing that is cut down the middle. */
  half?: 'left' | 'right'
}

const pictures: Picture[] = [
  { drawing: 'icon', file: 'icon.png', width: 512, height: 512 },
  { drawing: 'logo', file: 'logo.png', width: 96, height: 96 },
  { drawing: 'golfer', file: 'photos/blank_wide.jpg', width: 160, height: 160 },
  { drawing: 'background', file: 'background.png', width: 1600, height: 1600 },
  { drawing: 'splash', file: 'splash_left.png', width: 600, height: 1340, half: 'left' },
  { drawing: 'splash', file: 'splash_right.png', width: 600, height: 1340, half: 'right' },
  { drawing: 'splash_wide', file: 'splash_wide_left.png', width: 1080, height: 900, half: 'left' },
  { drawing: 'splash_wide', file: 'splash_wide_right.png', width: 1080, height: 900, half: 'right' },
]

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM || '/usr/bin/chromium' })
const page = await browser.newPage()

for (const { drawing, file, width, height, half } of pictures) {
  const source = `data:image/svg+xml;base64,${readFileSync(`art/${drawing}.svg`, 'base64')}`
  const jpeg = file.endsWith('.jpg')
  const drawn = await page.evaluate(
    async ({ source, width, height, half, jpeg }) => {
      const image = new Image()
      image.src = source
      await image.decode()
      const canvas = document.createElement('canvas')
      Object.assign(canvas, { width, height })
      const paper = canvas.getContext('2d')!
      paper.drawImage(image, half === 'right' ? -width : 0, 0, half ? 2 * width : width, height)
      if (jpeg) return canvas.toDataURL('image/jpeg', 0.8).split(',')[1]!
      const { data } = paper.getImageData(0, 0, width, height)
      let text = ''
      for (let at = 0; at < data.length; at += 32768)
        text += String.fromCharCode(...data.subarray(at, at + 32768))
      return btoa(text)
    },
    { source, width, height, half, jpeg },
  )
  const bytes = Buffer.from(drawn, 'base64')
  const content = jpeg ? bytes : palettePng(width, height, bytes)
  writeFileSync(`public/img/${file}`, content)
  console.log(`${file}: ${(content.length / 1000).toFixed(1)} kB`)
}
await browser.close()
