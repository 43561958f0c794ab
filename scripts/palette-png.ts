import { chunk, png } from '../local/service/drawing/png'

/**
 * Makes a PNG with at most 64 colors. `pixels` has four bytes for each: red, green, blue, alpha. Flat drawings look
 * the same with so few colors, and the file is a tenth as large.
 */
export function palettePng(width: number, height: number, pixels: Uint8Array): Buffer {
  const colors = new Uint32Array(width * height)
  const seen = new Map<number, number>()
  const view = new DataView(pixels.buffer, pixels.byteOffset, pixels.byteLength)
  for (let i = 0; i < colors.length; i++) {
    const color = pixels[i * 4 + 3] ? view.getUint32(i * 4) : 0
    colors[i] = color
    seen.set(color, (seen.get(color) ?? 0) + 1)
  }

  const palette = choose(seen, 64)
  const places = new Map([...seen.keys()].map((color) => [color, nearest(color, palette)]))
  const pixelPlaces = Uint8Array.from(colors, (color) => places.get(color)!)
  const chunks = [chunk('PLTE', Buffer.from(palette.flatMap((color) => channels(color).slice(0, 3))))]
  // Add transparency only if a color needs it: Apple refuses icons that could be transparent.
  if (palette.some((color) => (color & 255) < 255))
    chunks.push(chunk('tRNS', Buffer.from(palette.map((color) => color & 255))))
  return png(width, height, pixelPlaces, chunks)
}

/** Returns the most frequent colors. Leaves out colors that look like one that was already chosen. */
function choose(seen: Map<number, number>, most: number): number[] {
  const byCount = [...seen.entries()].sort((a, b) => b[1] - a[1]).map(([color]) => color)
  const palette: number[] = []
  for (const color of byCount) {
    if (palette.length === most) break
    if (palette.every((other) => distance(color, other) > 60)) palette.push(color)
  }
  return palette
}

function nearest(color: number, palette: number[]): number {
  let best = 0
  for (let i = 1; i < palette.length; i++)
    if (distance(color, palette[i]!) < distance(color, palette[best]!)) best = i
  return best
}

function distance(one: number, other: number): number {
  const [a, b] = [channels(one), channels(other)]
  return a.reduce((sum, value, i) => sum + (value - b[i]!) ** 2, 0)
}

const channels = (color: number) => [color >>> 24, (color >>> 16) & 255, (color >>> 8) & 255, color & 255]
