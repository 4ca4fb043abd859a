import type { Point } from './geometry.ts'

const side = 256
/** Pixels around a tile in which a name may be centred and still reach into the tile. */
const margin = 70

type Pixel = readonly [x: number, y: number]

const awayFromTile = ([x, y]: Pixel) => Math.max(0, -x, -y, x - side, y - side)
const short = (value: number) => Math.round(value * 10) / 10

const corners = new WeakMap<readonly Point[], Point[]>()

/** North-west and south-east corners of the box around a line. */
function cornersOf(line: readonly Point[]) {
  if (!corners.has(line)) {
    const [longitudes, latitudes] = [0, 1].map((axis) => line.map((point) => point[axis]))
    corners.set(line, [
      [Math.min(...longitudes), Math.max(...latitudes)],
      [Math.max(...longitudes), Math.min(...latitudes)],
    ])
  }
  return corners.get(line)!
}

/** Draws one tile of the Web-Mercator grid. */
export class Sheet {
  #parts: string[] = []
  #world: number

  constructor(
    readonly zoom: number,
    private x: number,
    private y: number,
  ) {
    this.#world = side * 2 ** zoom
  }

  #pixel([longitude, latitude]: Point): Pixel {
    const north = Math.asinh(Math.tan((latitude * Math.PI) / 180)) / Math.PI
    return [
      ((longitude + 180) / 360) * this.#world - this.x * side,
      ((1 - north) / 2) * this.#world - this.y * side,
    ]
  }

  /** Converts metres to pixels, at the latitude of the province. */
  pixels = (metres: number) => (metres / 35_400_000) * this.#world

  shows = (point: Point, metresAround = 0) =>
    awayFromTile(this.#pixel(point)) < this.pixels(metresAround) + margin

  /** Divides the map into cells of this size. Returns a corner of each cell on the tile or next to it. */
  cells(degrees: number): Point[] {
    const longitude = (x: number) => (x / 2 ** this.zoom) * 360 - 180
    const latitude = (y: number) =>
      (Math.atan(Math.sinh(Math.PI * (1 - (2 * y) / 2 ** this.zoom))) * 180) / Math.PI
    const steps = (from: number, to: number) => {
      const first = Math.floor(from / degrees) - 1
      return Array.from(
        { length: Math.floor(to / degrees) + 2 - first },
        (_, step) => (first + step) * degrees,
      )
    }
    const rows = steps(latitude(this.y + 1), latitude(this.y))
    return steps(longitude(this.x), longitude(this.x + 1)).flatMap((west) =>
      rows.map((south): Point => [west, south]),
    )
  }

  /** Returns the SVG path of a line, with fewer points the farther the line is from the tile. */
  #path(line: readonly Point[], width: number) {
    const [[left, top], [right, bottom]] = cornersOf(line).map((point) => this.#pixel(point))
    if (Math.min(right, bottom) < -width || Math.max(left, top) > side + width) return ''
    const pixels = line.map((point) => this.#pixel(point))
    let last = pixels[0]
    const kept = pixels.filter((pixel, index) => {
      const next = pixels[index + 1]
      const slack = Math.max(3, (awayFromTile(last) - width) / 2)
      if (index && next && Math.hypot(next[0] - last[0], next[1] - last[1]) < slack) return false
      last = pixel
      return true
    })
    const exact = kept.map((pixel) => pixel.map(short))
    const steps = exact
      .slice(1)
      .map(([x, y], index) => `${short(x - exact[index][0])} ${short(y - exact[index][1])}`)
    return `M${exact[0].join(' ')}l${steps.join(' ')}`
  }

  area(outlines: (readonly Point[])[], colour: string) {
    const path = outlines.map((outline) => this.#path(outline, 0)).join('')
    if (path) this.#parts.push(`<path d="${path}" fill="${colour}"/>`)
  }

  lines(lines: (readonly Point[])[], colour: string, width: number) {
    const path = lines.map((line) => this.#path(line, width)).join('')
    if (path)
      this.#parts.push(`<path d="${path}" fill="none" stroke="${colour}" stroke-width="${short(width)}"/>`)
  }

  name(point: Point, text: string, size: number, colour: string, hasDot = false) {
    if (!this.shows(point)) return
    const [x, y] = this.#pixel(point).map(short)
    if (hasDot) this.#parts.push(`<circle cx="${x}" cy="${y}" r="2.6" fill="${colour}" stroke="#fff"/>`)
    this.#text(x, hasDot ? y - size : y, text, size, colour)
  }

  /** Writes upright characters along a line, from left to right or from top to bottom. */
  nameAlong(from: Point, to: Point, text: string, size: number, colour: string) {
    if (!this.shows(from)) return
    const [[x, y], [toX, toY]] = [this.#pixel(from), this.#pixel(to)]
    const longer = Math.abs(toX - x) > Math.abs(toY - y) ? toX - x : toY - y
    for (const [index, character] of [...text].entries()) {
      const step = ((index - (text.length - 1) / 2) * (size + 0.5)) / longer
      this.#text(x + (toX - x) * step, y + (toY - y) * step, character, size, colour)
    }
  }

  #text(x: number, y: number, text: string, size: number, colour: string) {
    const place = `x="${short(x)}" y="${short(y + size * 0.36)}"`
    this.#parts.push(`<text ${place} font-size="${size}" fill="${colour}">${text}</text>`)
  }

  picture(ground: string) {
    return `<svg xmlns="http://www.w3.org/2000/svg" xml:lang="zh-CN" width="${side}" height="${side}" viewBox="0 0 ${side} ${side}" stroke-linecap="round" stroke-linejoin="round"><style>text{font-family:sans-serif;text-anchor:middle;stroke:#fff;stroke-width:2.5;paint-order:stroke}</style><rect width="${side}" height="${side}" fill="${ground}"/>${this.#parts.join('')}</svg>`
  }
}
