import { expressways, lake } from './atlas.ts'
import { between, distance, isInside, least, noise, type Point, winding } from './geometry.ts'
import { pointIn, pointOf, reach, type Spot, streetRun, type Town, towns, townsNamed } from './towns.ts'

/** A road from the edge of one town to the edge of the next. */
export interface Road {
  name: string
  isExpressway: boolean
  from: Spot
  to: Spot
  line: Point[]
}

/** A point of a route, with the milliseconds that a car takes from the previous point. */
interface Waypoint {
  point: Point
  takes: number
}

/** Returns where the road to another town begins: at an end of one of the two middle streets. */
function gate(town: Town, towards: Town) {
  const end = reach(town, 0)
  const gates = [-end, end].flatMap((side) => [
    { town, column: side, row: 0 },
    { town, column: 0, row: side },
  ])
  return least(gates, (spot) => distance(pointOf(spot), towards.centre))
}

function road(name: string, isExpressway: boolean, one: Town, other: Town): Road {
  const [from, to] = [gate(one, other), gate(other, one)]
  const outside = ({ town, column, row }: Spot) =>
    pointIn(town, column + Math.sign(column) * 1.5, row + Math.sign(row) * 1.5)
  const line = winding([pointOf(from), outside(from), outside(to), pointOf(to)], isExpressway ? 0.22 : 0.36)
  return { name, isExpressway, from, to, line }
}

const fast = Object.entries(expressways).flatMap(([name, course]) =>
  townsNamed(course).flatMap((town, index, all) => (index ? [road(name, true, all[index - 1], town)] : [])),
)

/** True if neither another town nor the lake lies between two towns. */
function areNeighbours(one: Town, other: Town) {
  const middle = between(one.centre, other.centre, 0.5)
  const half = distance(middle, one.centre)
  const isBetween = (town: Town) => town !== one && town !== other && distance(middle, town.centre) < half
  const isWet = (share: number) => isInside(between(one.centre, other.centre, share), lake.shore)
  return half < 45_000 && !towns.some(isBetween) && ![0.2, 0.35, 0.5, 0.65, 0.8].some(isWet)
}

const joins = ({ from, to }: Road, ...ends: Town[]) => ends.includes(from.town) && ends.includes(to.town)

export const roads = [
  ...towns.flatMap((one, index) =>
    towns
      .slice(index + 1)
      .filter((other) => areNeighbours(one, other) && !fast.some((road) => joins(road, one, other)))
      .map((other) => road(`${one.name[0]}${other.name[0]}公路`, false, one, other)),
  ),
  ...fast,
]

const speedOn = ({ isExpressway }: Road) => (isExpressway ? 102 : 62)
const speedInTown = 36

const directed = roads
  .flatMap((road) => [road, { ...road, from: road.to, to: road.from, line: [...road.line].reverse() }])
  .map((road) => ({ ...road, cost: distance(road.line[0], road.line.at(-1)!) / speedOn(road) }))

const quickest = new Map<Town, Map<Town, { cost: number; roads: Road[] }>>()

/** Returns the quickest roads between two towns. Caches the routes from `start` to all other towns. */
function roadsBetween(start: Town, end: Town) {
  if (!quickest.has(start)) {
    const best = new Map([[start, { cost: 0, roads: [] as Road[] }]])
    const reached = [start]
    for (const town of reached) {
      const { cost, roads } = best.get(town)!
      for (const road of directed) {
        if (road.from.town !== town || cost + road.cost >= (best.get(road.to.town)?.cost ?? Infinity))
          continue
        best.set(road.to.town, { cost: cost + road.cost, roads: [...roads, road] })
        reached.push(road.to.town)
      }
    }
    quickest.set(start, best)
  }
  return quickest.get(start)!.get(end)!.roads
}

/** Returns a route within a town: along one avenue, across on a street, and along the other avenue. */
function throughTown(from: Spot, to: Spot) {
  const inner = Math.trunc(least([from.row, to.row], Math.abs))
  const street = from.column === to.column ? to.row : inner
  return [
    pointOf(from),
    ...streetRun(from.town, [from.column, from.row], [from.column, street]),
    ...streetRun(from.town, [from.column, street], [to.column, street]),
    ...streetRun(from.town, [to.column, street], [to.column, to.row]),
  ]
}

/** Adds travel times to a line. The speed varies slowly, with a little noise. */
const paced = (line: Point[], kmPerHour: number, unrest: number): Waypoint[] =>
  line.slice(1).map((point, index) => {
    const flow = 1 + 0.13 * Math.sin((point[0] + point[1]) * 45) + (noise(point[0], point[1]) - 0.5) * unrest
    return { point, takes: (distance(line[index], point) / (kmPerHour * flow)) * 3600 }
  })

const overland = new Map<Road[], Waypoint[]>()

/** Returns the route of a car, without its starting point. */
export function way(from: Spot, to: Spot): Waypoint[] {
  const inTown = (from: Spot, to: Spot, speed = speedInTown) => paced(throughTown(from, to), speed, 0.6)
  const taken = roadsBetween(from.town, to.town)
  if (!taken.length) return inTown(from, to)
  if (!overland.has(taken)) {
    const legs = taken.map((road, index) =>
      (index ? inTown(taken[index - 1].to, road.from, 55) : []).concat(paced(road.line, speedOn(road), 0.1)),
    )
    overland.set(taken, legs.flat())
  }
  return inTown(from, taken[0].from).concat(overland.get(taken)!, inTown(taken.at(-1)!.to, to))
}
