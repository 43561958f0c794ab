/*
 * Reads the color variables from the text of the style sheet, without a browser, and computes
 * contrast ratios for both looks. Text needs at least 4.5, the edges of fields 3.
 */
import { readFileSync } from 'node:fs'
import { describe, expect, it } from 'vitest'

const sheet = readFileSync('src/theme/look.css', 'utf8')

/** The color of a variable in one mode, read from the style sheet. */
function color(name: string, look: 'lite' | 'dark'): string {
  // Takes the first definition in the sheet. An unknown name throws here.
  const value = new RegExp(`--${name}: ([^;]+);`).exec(sheet)![1]!
  // Without a color of its own for this look, a variable falls back to the first six-digit color
  // in its value.
  return (new RegExp(`--in-${look}, (#\\w{6})`).exec(value)?.[1] ?? /#\w{6}/.exec(value)![0])!
}

function luminance(hex: string): number {
  // Skips the "#" and reads two digits per channel: "#E6964E" gives 230, 150 and 78, each then
  // divided by 255.
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const part = parseInt(hex.slice(at, at + 2), 16) / 255
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4
  }) as [number, number, number]
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

function contrast(one: string, other: string): number {
  // Sorting makes the order of the arguments irrelevant, so the ratio is never below 1. Black and
  // white give 1.05 / 0.05 = 21.
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number]
  return (light + 0.05) / (dark + 0.05)
}

const texts = ['text', 'text-soft', 'link', 'good', 'bad', 'rival']
const surfaces = ['page', 'surface', 'raised', 'sunken']
const pairs = [
  ...texts.flatMap((text) => surfaces.map((surface) => [text, surface])),
  ['text', 'glow'],
  ['text', 'chosen'],
  ['text', 'good-soft'],
  ['text-soft', 'chosen'],
  ['on-orange', 'orange'],
  ['on-orange', 'orange-deep'],
  ['on-bar', 'bar'],
  ['on-notice', 'notice-error'],
  ['on-notice', 'notice-success'],
  ['on-notice', 'notice-plain'],
] as [string, string][]

describe.each(['lite', 'dark'] as const)('the %s look', (look) => {
  it.each(['page', 'surface', 'raised'])('shows the edges of fields on %s', (ground) => {
    expect(contrast(color('field-line', look), color(ground, look))).toBeGreaterThanOrEqual(3)
  })

  it.each(pairs)('can be read: %s on %s', (text, ground) => {
    expect(contrast(color(text, look), color(ground, look))).toBeGreaterThanOrEqual(4.5)
  })
})
