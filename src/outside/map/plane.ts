import type { Position } from './positions'

/** The map is a plane in Mercator's projection: metres of the equator, to the east and to the north. */
const radius = 6_378_137
const degree = Math.PI / 180
const halfWorld = Math.PI * radius

export const tileSide = 256

export const projected = (position: Position) => [
  radius * position[0] * degree,
  radius * Math.log(Math.tan((45 + position[1] / 2) * degree)),
]

const positionOf = ([x, y]: number[]): Position => [
  x / radius / degree,
  (2 * Math.atan(Math.exp(y / radius))) / degree - 90,
]

/** West, south, east and north on the plane. */
export function boxAround(positions: readonly Position[]) {
  let [west, south, east, north] = [180, 90, -180, -90]
  positions.forEach((position) => {
    west = Math.min(west, position[0])
    east = Math.max(east, position[0])
    south = Math.min(south, position[1])
    north = Math.max(north, position[1])
  })
  return [...projected([west, south]), ...projected([east, north])]
}

/** Beyond it the streets have nothing more to show. */
export const deepestZoom = 18

/** Metres in a pixel. */
export const resolutionAt = (zoom: number) => (2 * halfWorld) / tileSide / 2 ** zoom

/** In pixels from the left and the top of the whole world's picture at some zoom. */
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

/** One number for a square of a grid. */
export const squareKey = (column: number, row: number) => column * 2 ** 22 + row

/** Added to the key of a square: itself and its eight neighbours. */
export const around = [0, -1, 1].flatMap((column) => [0, -1, 1].map((row) => squareKey(column, row)))
