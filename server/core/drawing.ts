/*
 * Draws the sample pictures in code and encodes them as PNG. Each picture is a function from a
 * point to a colour; `png` calls it once per pixel, row by row, then compresses the bytes and
 * wraps them in chunks with checksums. The order of the tests in such a function decides which
 * shape lies on top.
 */
import { deflateSync } from 'node:zlib'

type Colour = [red: number, green: number, blue: number]

/** Creates a PNG image. `colour` returns the colour of each point; `x` and `y` run from 0 to 1. */
export function png(width: number, height: number, colour: (x: number, y: number) => Colour) {
  // Each row takes one filter byte plus three bytes per pixel, so 240 by 480 needs 480 × 721 =
  // 346,080 bytes.
  const pixels = Buffer.alloc(height * (1 + width * 3))
  let at = 0
  for (let row = 0; row < height; row++) {
    // Filter type 0: the row's bytes are stored unchanged.
    pixels[at++] = 0
    for (let column = 0; column < width; column++) {
      for (const part of colour(column / width, row / height)) pixels[at++] = part
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  // 8 bits per channel, RGB without alpha, then default compression and filtering, not interlaced.
  header.set([8, 2, 0, 0, 0], 8)
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(pixels)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

function chunk(name: string, data: Buffer) {
  const body = Buffer.concat([Buffer.from(name), data])
  // The length counts only the data, while the checksum covers name and data.
  const length = Buffer.alloc(4)
  length.writeUInt32BE(data.length)
  const checksum = Buffer.alloc(4)
  checksum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, checksum])
}

function crc32(bytes: Buffer) {
  let crc = -1
  for (const byte of bytes) {
    crc ^= byte
    for (let bit = 0; bit < 8; bit++) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0)
  }
  // `>>> 0` makes the result unsigned; `writeUInt32BE` throws on a negative number.
  return ~crc >>> 0
}

const mix = (from: Colour, to: Colour, share: number) =>
  from.map((part, index) => Math.round(part + (to[index] - part) * share)) as Colour
const within = (value: number) => Math.min(1, Math.max(0, value))

const sky: [Colour, Colour] = [
  [225, 238, 253],
  [250, 252, 255],
]
/**
 * Ordered from back to front, as each hill is painted over the previous ones.
 */
const hills: { height: number; swing: number; shift: number; colour: Colour }[] = [
  { height: 0.72, swing: 0.035, shift: 0.4, colour: [214, 230, 250] },
  { height: 0.8, swing: 0.03, shift: 2.6, colour: [193, 217, 247] },
  { height: 0.89, swing: 0.02, shift: 4.4, colour: [168, 201, 243] },
]

/** Background of the login screens: hills under a light sky. */
export const landscape = () =>
  png(240, 480, (x, y) =>
    hills.reduce(
      (below, { height, swing, shift, colour }) => {
        const edge = height + swing * Math.sin(x * 5 + shift)
        // 480 is the image height, so the edge blends within about one row. With the edge at row
        // 345.6, row 345 keeps the colour below, row 346 gets 40% of the hill and row 347 all of
        // it.
        return mix(below, colour, within((y - edge) * 480))
      },
      mix(...sky, within(y * 1.4)),
    ),
  )

/** A car seen from the side, in one of four colours. */
export function carPicture(seed: number) {
  // `seed` must be a whole number from 0 up: 6 gives index 2, the blue.
  const paint = (
    [
      [32, 36, 44],
      [196, 202, 210],
      [44, 84, 140],
      [236, 238, 241],
    ] as Colour[]
  )[seed % 4]
  // 1.5 is width divided by height, which keeps the wheels round.
  const wheel = (x: number, y: number, centre: number) => Math.hypot((x - centre) * 1.5, y - 0.7)
  return png(480, 320, (x, y) => {
    const tyre = Math.min(wheel(x, y, 0.28), wheel(x, y, 0.72))
    if (tyre < 0.05) return [200, 205, 212]
    if (tyre < 0.095) return [40, 42, 48]
    // The roof is flat within 0.14 of the centre, then slopes down on both sides.
    const roof = 0.34 + Math.max(0, Math.abs(x - 0.48) - 0.14) * 1.5
    const isBody = x > 0.1 && x < 0.9 && y > 0.5 && y < 0.7
    const isCabin = y > roof && y <= 0.5
    const isWindow = y > roof + 0.03 && y < 0.49 && Math.abs(x - 0.48) > 0.008
    if (isCabin) return isWindow ? [150, 178, 205] : paint
    if (isBody) return paint
    return y > 0.78 ? [206, 211, 218] : mix([228, 235, 243], [245, 248, 251], y)
  })
}

/** A page of text with a red seal, for sample letters, licences and invoices. */
export const paperPicture = () =>
  png(420, 594, (x, y) => {
    // Distance in pixels, so 420 and 594 must match the image size.
    const seal = Math.hypot((x - 0.72) * 420, (y - 0.78) * 594)
    if (seal > 44 && seal < 49) return [214, 70, 64]
    if (seal < 10) return [214, 70, 64]
    const line = (y * 594) % 26
    const isTitle = y > 0.09 && y < 0.12 && x > 0.3 && x < 0.7
    // Text lines are 5 rows thick and start every 26 rows. The one starting at row 390 lies below
    // 0.62 and ends at half the width.
    const isText = y > 0.18 && y < 0.66 && line < 5 && x > 0.12 && x < (y > 0.62 ? 0.5 : 0.88)
    if (isTitle) return [90, 96, 106]
    return isText ? [196, 201, 208] : [253, 253, 251]
  })
