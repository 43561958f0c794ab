/*
 * Draws cartoon golfers from flat shapes on a canvas of 100 by 100 units. `portrait` turns its
 * number into colors and features by plain arithmetic, so the same number and size give the same
 * picture. The helpers return layers, which `portrait` joins from back to front, and `paint` turns
 * them into a PNG.
 */
import { both, box, ellipse, paint, without, type Layer } from './shapes'

const SKINS = ['#f3c9a5', '#e0a878', '#b97a4b', '#8a5433', '#f7d9bf']
const HAIR = ['#3a2618', '#8a5a2b', '#1d1a1c', '#c99a4a', '#8f8f94', '#a4492a']
const DARK_HAIR = ['#1d1a1c', '#2e1f17', '#55555a']
const GROUNDS = ['#cfe3d4', '#d5dfec', '#f2dfc6', '#e4d7e8', '#d9e8ea']
const CAPS = ['#ffffff', '#24405e', '#e6964e', '#2f6b4f', '#a83a3a', '#0c0703', '#5a88b5']
const SHIRTS = ['#24405e', '#f6a150', '#3f8463', '#f4f4f1', '#a83a3a', '#6b5a8e', '#2b2b2f']
const HATS = ['cap', 'visor', 'cap', 'brim'] as const
const EXTRAS = ['none', 'beard', 'long hair', 'glasses', 'none', 'moustache'] as const

export const PORTRAITS = 20

/** Draws a golfer with a hat, as a square PNG. `variant` selects one of twenty golfers. */
export function portrait(variant: number, size: number): Buffer {
  // Steps through a list by `variant` and starts again at its end. No step shares a factor with
  // the length of its list, so each entry gets its turn. Variant 7 gets skin 7 * 3 % 5 = 1, hat 7
  // % 4 = 3 (the brim) and extra 7 % 6 = 1 (the beard). A negative or fractional `variant` would
  // miss the list.
  const pick = <T>(list: readonly T[], step = 1) => list[(variant * step) % list.length]!
  const extra = pick(EXTRAS)
  const skin = pick(SKINS, 3)
  const hair = pick(skin === SKINS[2] || skin === SKINS[3] ? DARK_HAIR : HAIR)
  const shade = darker(skin, 0.88)
  const shirt = pick(SHIRTS, 3)
  // Later layers cover earlier ones. The ground must stay first: it contains each point, so
  // `paint` finds a color everywhere. The beard goes between head and face, because its
  // skin-colored ellipse would cover the eyes and the mouth.
  return paint(
    [
      { color: pick(GROUNDS, 2), shape: () => true },
      ...(extra === 'long hair' ? longHair(hair) : []),
      ...body(shirt, shade),
      ...head(skin, shade, hair),
      ...(extra === 'beard' ? beard(hair, skin) : []),
      ...face(skin, hair, extra === 'moustache'),
      ...(extra === 'glasses' ? sunglasses() : []),
      ...hat(pick(HATS), pick(CAPS, 2), hair),
    ],
    size,
  )
}

const longHair = (hair: string): Layer[] => [
  { color: hair, shape: ellipse(50, 52, 27, 30) },
  { color: hair, shape: box(24, 50, 52, 26) },
]

const body = (shirt: string, neck: string): Layer[] => [
  { color: shirt, shape: ellipse(50, 108, 42, 30) },
  { color: darker(shirt, 0.82), shape: both(ellipse(50, 80, 16, 10), ellipse(50, 108, 42, 30)) },
  { color: neck, shape: box(41, 64, 18, 14) },
  { color: neck, shape: ellipse(50, 78, 9, 7) },
]

const head = (skin: string, shade: string, hair: string): Layer[] => [
  { color: hair, shape: both(ellipse(50, 46, 23.5, 26), box(0, 0, 100, 52)) },
  { color: shade, shape: ellipse(27.5, 51, 4, 6) },
  { color: shade, shape: ellipse(72.5, 51, 4, 6) },
  { color: skin, shape: ellipse(50, 50, 21.5, 25) },
]

/**
 * The skin ellipse covers the hair down to y = 50 + 14 = 64, so at the middle the beard shows from
 * 64 to 76.
 */
const beard = (hair: string, skin: string): Layer[] => [
  { color: hair, shape: both(ellipse(50, 50, 21.5, 26), box(0, 53, 100, 47)) },
  { color: skin, shape: ellipse(50, 50, 16.5, 14) },
]

/**
 * Brows, nose, mouth and moustache are crescents: an ellipse minus a shifted one. At its middle,
 * the mouth is what remains between y = 64.6 and 67.
 */
const face = (skin: string, hair: string, moustache: boolean): Layer[] => [
  ...[41, 59].flatMap((x) => [
    { color: darker(hair, 0.9), shape: without(ellipse(x, 45, 5, 3.4), ellipse(x, 46.6, 5.6, 3.4)) },
    { color: '#2a1d17', shape: ellipse(x, 50, 2, 2.5) },
  ]),
  { color: darker(skin, 0.82), shape: without(ellipse(50, 56, 3.6, 3.4), ellipse(50, 54.6, 4, 3.2)) },
  { color: '#9c4a3c', shape: without(ellipse(50, 62, 7, 5), ellipse(50, 60, 8.4, 4.6)) },
  ...(moustache
    ? [{ color: hair, shape: without(ellipse(50, 62, 8.5, 4.2), ellipse(50, 64.6, 9, 3.8)) }]
    : []),
]

const sunglasses = (): Layer[] => [
  { color: '#22242a', shape: box(30, 46.5, 40, 1.8) },
  { color: '#22242a', shape: both(ellipse(41, 48, 7.2, 6.4), box(0, 46.5, 100, 20)) },
  { color: '#22242a', shape: both(ellipse(59, 48, 7.2, 6.4), box(0, 46.5, 100, 20)) },
]

/**
 * A visor leaves the head open: its dome has the color of the hair, and only a band from y = 26 to
 * 36 has the color of the hat.
 */
function hat(kind: (typeof HATS)[number], color: string, hair: string): Layer[] {
  const shadow = darker(color, 0.8)
  const dome = both(ellipse(50, 38, 25, 25), box(0, 0, 100, 36))
  const peak = both(ellipse(50, 38, 27, 7.5), box(0, 33, 100, 20))
  if (kind === 'brim') {
    return [
      { color: shadow, shape: ellipse(50, 36.5, 38, 6.5) },
      { color, shape: ellipse(50, 35, 38, 6) },
      { color, shape: both(ellipse(50, 34, 23, 21), box(0, 0, 100, 34)) },
      { color: shadow, shape: both(ellipse(50, 34, 23, 21), box(0, 27, 100, 5)) },
    ]
  }
  return [
    { color: kind === 'visor' ? hair : color, shape: dome },
    ...(kind === 'visor' ? [{ color, shape: both(dome, box(0, 26, 100, 12)) }] : []),
    { color: shadow, shape: peak },
    { color: kind === 'visor' ? shadow : '#f6a150', shape: ellipse(50, 27, 4) },
    ...(kind === 'cap' ? [{ color: shadow, shape: ellipse(50, 13.5, 3, 1.6) }] : []),
  ]
}

/**
 * Expects "#rrggbb" and a `part` of at most 1, since larger values could need three digits. With
 * 0.8, "#0c0703" becomes "#0a0602"; the padding keeps two digits for each channel, which `rgb`
 * relies on.
 */
function darker(color: string, part: number): string {
  const channels = [1, 3, 5].map((at) => Math.round(parseInt(color.slice(at, at + 2), 16) * part))
  return `#${channels.map((value) => value.toString(16).padStart(2, '0')).join('')}`
}
