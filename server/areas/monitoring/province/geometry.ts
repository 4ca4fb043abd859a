import { transform } from '../../../../src/kit/coordinates.ts'

/** A position in the coordinates of the map (GCJ-02). */
export type Point = readonly [longitude: number, latitude: number]

const metresPerDegree = 111_195
const narrowing = (latitude: number) => Math.cos((latitude * Math.PI) / 180)

/** Metres to the east and to the north from one point to another. */
export const offset = (from: Point, to: Point) =>
  [
    (to[0] - from[0]) * metresPerDegree * narrowing((from[1] + to[1]) / 2),
    (to[1] - from[1]) * metresPerDegree,
  ] as const

export const moved = ([longitude, latitude]: Point, east: number, north: number): Point => [
  longitude + east / metresPerDegree / narrowing(latitude),
  latitude + north / metresPerDegree,
]

export function distance(from: Point, to: Point) {
  const [east, north] = offset(from, to)
  return Math.sqrt(east * east + north * north)
}

/** Radians from the north, clockwise. */
export const bearing = (from: Point, to: Point) => Math.atan2(...offset(from, to))

export const between = (from: Point, to: Point, share: number): Point => [
  from[0] + (to[0] - from[0]) * share,
  from[1] + (to[1] - from[1]) * share,
]

export function least<Item>(items: readonly Item[], measure: (item: Item) => number) {
  const measures = items.map(measure)
  return items[measures.indexOf(Math.min(...measures))]
}

export function isInside([x, y]: Point, outline: readonly Point[]) {
  const crossings = outline.filter(([x1, y1], index) => {
    const [x2, y2] = outline.at(index - 1)!
    return y1 > y !== y2 > y && x < x1 + ((y - y1) / (y2 - y1)) * (x2 - x1)
  })
  return crossings.length % 2 === 1
}

/** Returns a pseudo-random number from 0 to 1, always the same one for the same keys. */
export function noise(...keys: (number | string)[]) {
  let mixed = 0x811c9dc5
  const stir = (value: number) => {
    mixed = Math.imul(mixed ^ value, 0x85ebca6b)
    mixed ^= mixed >>> 13
  }
  for (const key of keys) {
    if (typeof key === 'number') stir(Math.round(key * 1000))
    else for (const letter of key) stir(letter.charCodeAt(0))
  }
  return (Math.imul(mixed ^ (mixed >>> 16), 0xc2b2ae35) >>> 0) / 2 ** 32
}

/** Draws a smooth line through the corners, with random bends for roads, rivers and shores. */
export function winding(corners: readonly Point[], swing: number, bend = 5000): Point[] {
  const halved = (from: Point, to: Point): Point[] => {
    if (distance(from, to) < bend) return [to]
    const [east, north] = offset(from, to)
    const aside = (noise(...from, ...to) - 0.5) * swing
    const middle = moved(between(from, to, 0.5), north * aside, -east * aside)
    return [...halved(from, middle), ...halved(middle, to)]
  }
  const rough = corners.flatMap((corner, index) => (index ? halved(corners[index - 1], corner) : [corner]))
  return rounded(rounded(rounded(rough)))
}

const rounded = (line: Point[]) => [
  line[0],
  ...line.slice(1).flatMap((to, index) => [between(line[index], to, 0.25), between(line[index], to, 0.75)]),
  line.at(-1)!,
]

const sixDigits = (degrees: number) => Math.round(degrees * 1e6) / 1e6

/** For responses whose positions the client draws unchanged. */
export const onMap = (point: Point) => ({ longitude: sixDigits(point[0]), latitude: sixDigits(point[1]) })

/** For responses whose positions the client converts to GCJ-02. Returns WGS-84, as terminals measure it. */
export function toWgs84(point: Point) {
  const closer = (guess: Point): Point => {
    const [longitude, latitude] = transform(...guess)
    return [guess[0] + point[0] - longitude, guess[1] + point[1] - latitude]
  }
  return onMap(closer(closer(point)))
}
