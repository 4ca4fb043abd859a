import type { Position } from './positions'

/** The earth's radius in metres. Projected points are metres to the east and north (Web Mercator). */
const radius = 6_378_137
const degree = Math.PI / 180
const halfWorld = Math.PI * radius

export const tileSide = 256

export const project = (position: Position) => [
  radius * position[0] * degree,
  radius * Math.log(Math.tan((45 + position[1] / 2) * degree)),
]

const positionOf = ([x, y]: number[]): Position => [
  x / radius / degree,
  (2 * Math.atan(Math.exp(y / radius))) / degree - 90,
]

/** Returns the projected west, south, east and north of the bounding box. */
export function boxAround(positions: readonly Position[]) {
  let [west, south, east, north] = [180, 90, -180, -90]
  positions.forEach((position) => {
    west = Math.min(west, position[0])
    east = Math.max(east, position[0])
    south = Math.min(south, position[1])
    north = Math.max(north, position[1])
  })
  return [...project([west, south]), ...project([east, north])]
}

/** Higher zoom levels would show no more detail. */
export const deepestZoom = 18

/** Metres per pixel. */
export const resolutionAt = (zoom: number) => (2 * halfWorld) / tileSide / 2 ** zoom

/** Pixels from the top left corner of the world map at some zoom level. */
export interface Placed {
  x: number
  y: number
}

export const placeOf = (point: number[], resolution: number): Placed => ({
  x: (halfWorld + point[0]) / resolution,
  y: (halfWorld - point[1]) / resolution,
})

export const pointOf = ({ x, y }: Placed, resolution: number) => [
  x * resolution - halfWorld,
  halfWorld - y * resolution,
]

export const positionAt = (place: Placed, resolution: number) => positionOf(pointOf(place, resolution))

/** Combines column and row into one number, as the key of a `Map`. */
export const squareKey = (column: number, row: number) => column * 2 ** 22 + row

/** Offsets from a square's key to its own key and to those of its eight neighbours. */
export const around = [0, -1, 1].flatMap((column) => [0, -1, 1].map((row) => squareKey(column, row)))
