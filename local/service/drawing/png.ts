import { crc32, deflateSync } from 'node:zlib'

/**
 * Makes a PNG file. `pixels` has three bytes for each pixel, row by row. If the file has a palette (as made by
 * `chunk`), `pixels` has one byte for each: its place in the palette.
 */
export function png(width: number, height: number, pixels: Uint8Array, palette: Buffer[] = []): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, palette.length ? 3 : 2, 0, 0, 0], 8) // 8 bits for each value; not interlaced

  const row = pixels.length / height
  const rows = Buffer.alloc((row + 1) * height) // each row begins with a byte for its filter; 0 means none
  for (let y = 0; y < height; y++) rows.set(pixels.subarray(y * row, (y + 1) * row), y * (row + 1) + 1)

  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    ...palette,
    chunk('IDAT', deflateSync(rows, { level: 9, memLevel: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** Makes a part of a PNG file. */
export function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}
