import { png } from './png'

/** True if a point is inside the shape. The picture is 100 wide and 100 high. */
type Shape = (x: number, y: number) => boolean

export interface Layer {
  color: string
  shape: Shape
}

export const ellipse =
  (cx: number, cy: number, rx: number, ry = rx): Shape =>
  (x, y) => {
    const [across, down] = [(x - cx) / rx, (y - cy) / ry]
    return across * across + down * down <= 1
  }

export const box =
  (left: number, top: number, width: number, height: number): Shape =>
  (x, y) =>
    x >= left && x <= left + width && y >= top && y <= top + height

export const both =
  (one: Shape, other: Shape): Shape =>
  (x, y) =>
    one(x, y) && other(x, y)

export const without =
  (shape: Shape, hole: Shape): Shape =>
  (x, y) =>
    shape(x, y) && !hole(x, y)

/** To make edges smooth, each pixel there is divided into this many parts in each direction. */
const FINE = 4

/** Draws layers on top of each other, as a PNG. A pixel gets the color of the last layer that contains it. */
export function paint(layers: Layer[], size: number): Buffer {
  const shapes = layers.map(({ shape }) => shape)
  const colors = layers.map(({ color }) => rgb(color))
  const topAt = (x: number, y: number) => shapes.findLastIndex((shape) => shape(x, y))

  const pixels = new Uint8Array(size * size * 3)
  const side = 100 / size
  for (let row = 0; row < size; row++) {
    let left = corners(0, row)
    for (let column = 0; column < size; column++) {
      const right = corners(column + 1, row)
      const flat = left[0] === left[1] && right[0] === right[1] && left[0] === right[0]
      pixels.set(flat ? colors[left[0]]! : mixed(column, row), (row * size + column) * 3)
      left = right
    }
  }
  return png(size, size, pixels)

  function corners(column: number, row: number): [number, number] {
    return [topAt(column * side, row * side), topAt(column * side, (row + 1) * side)]
  }

  function mixed(column: number, row: number): number[] {
    const sum = [0, 0, 0]
    for (let sample = 0; sample < FINE * FINE; sample++) {
      const x = (column + ((sample % FINE) + 0.5) / FINE) * side
      const y = (row + (Math.floor(sample / FINE) + 0.5) / FINE) * side
      colors[topAt(x, y)]!.forEach((value, index) => (sum[index]! += value))
    }
    return sum.map((value) => value / FINE ** 2)
  }
}

function rgb(color: string): number[] {
  return [1, 3, 5].map((at) => parseInt(color.slice(at, at + 2), 16))
}
