import { placesIn, regions, rivers } from './atlas.ts'
import { bearing, distance, least, moved, noise, offset, type Point } from './geometry.ts'

/** A town is a round, bent grid: avenues are columns, streets are rows. A river flows past column 0. */
export interface Town {
  name: string
  /** Name of the city to which the town belongs; a city's own name. */
  city: string
  centre: Point
  /** In blocks. */
  radius: number
  /** The side of a block in metres. */
  block: number
  /** Direction of the avenues, in radians from the north. */
  turn: number
  hasRiver: boolean
}

/** A place where a car can stand: `column` is the number of an avenue, `row` any position along it. */
export interface Spot {
  town: Town
  column: number
  row: number
}

export const towns: Town[] = regions.flatMap((region, order) =>
  placesIn(region).map(({ name, x, y }, index, [city]) => ({
    name,
    city: city.name,
    centre: [x, y] as const,
    radius: index ? 2.3 : order ? 4.3 : 7.3,
    block: index ? 800 : order ? 1000 : 1150,
    turn: (noise(name) - 0.5) * 0.7,
    hasRiver: false,
  })),
)

export const townsNamed = (names: string) =>
  names.split(' ').flatMap((name) => towns.filter((town) => town.name === name))

for (const river of rivers) {
  townsNamed(river.towns).forEach((town, index, course) => {
    const [before, after] = [course[index - 1] ?? town, course[index + 1]]
    town.turn = bearing(before.centre, after?.centre ?? river.mouth[0])
    town.hasRiver = true
  })
}

export function pointIn({ centre, block, turn }: Town, column: number, row: number): Point {
  const phase = centre[0] * 40
  const across = (column + 0.3 * Math.sin(row * 0.6 + phase) + 0.2 * Math.sin(column * 1.3 + 3.8)) * block
  const along = (row + 0.22 * Math.sin(column * 0.5 + phase) + 0.2 * Math.sin(row * 1.7 + phase)) * block
  const [sin, cos] = [Math.sin(turn), Math.cos(turn)]
  return moved(centre, across * cos + along * sin, along * cos - across * sin)
}

export const pointOf = ({ town, column, row }: Spot) => pointIn(town, column, row)

/** Converts a point to a column and row of the town's grid, with fractions. */
export function gridAt(town: Town, point: Point) {
  const [sin, cos] = [Math.sin(town.turn), Math.cos(town.turn)]
  let [column, row] = [0, 0]
  for (let step = 0; step < 8; step++) {
    const [east, north] = offset(pointIn(town, column, row), point)
    column += (east * cos - north * sin) / town.block
    row += (east * sin + north * cos) / town.block
  }
  return { column, row }
}

/** Returns how many blocks the avenue or street with this number extends to each side. */
export const reach = ({ radius }: Town, line: number) =>
  Math.floor(Math.sqrt(Math.max(0, radius ** 2 - line ** 2)))

const within = (value: number, bound: number) => Math.max(-bound, Math.min(bound, value))

/** Returns the spot on an avenue of the town that is closest to a column and row. */
export function spotIn(town: Town, column: number, row: number): Spot {
  const avenue = within(Math.round(column), reach(town, 1))
  return { town, column: avenue, row: within(row, reach(town, avenue)) }
}

export const townNear = (point: Point) =>
  least(towns, ({ centre, radius, block }) => distance(centre, point) - radius * block)

export function spotNear(point: Point) {
  const town = townNear(point)
  const { column, row } = gridAt(town, point)
  return spotIn(town, column, row)
}

const stepsPerBlock = 5

/** Returns the points of a straight line through the grid, without the first one. */
export function streetRun(town: Town, from: readonly [number, number], to: readonly [number, number]) {
  const [columns, rows] = [to[0] - from[0], to[1] - from[1]]
  const steps = Math.ceil(Math.hypot(columns, rows) * stepsPerBlock)
  return Array.from({ length: steps }, (_, step) =>
    pointIn(town, from[0] + (columns * (step + 1)) / steps, from[1] + (rows * (step + 1)) / steps),
  )
}

/** Returns the points of a straight line through the street grid, including the first one. */
export const lineIn = (town: Town, from: readonly [number, number], to: readonly [number, number]) => [
  pointIn(town, ...from),
  ...streetRun(town, from, to),
]
