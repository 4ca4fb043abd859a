import type { Position } from './positions'

export type ShapeKind = 'Rectangle' | 'Polygon' | 'Circle'

export interface Shape {
  kind: ShapeKind
  /** The corners in their order, or the centre of a circle. */
  points: readonly Position[]
  /** Of a circle, in metres. */
  radius?: number
}

const { sin, cos, asin, atan2, sqrt, PI } = Math
const earthRadius = 6_371_000
const degree = PI / 180

function metresBetween([x1, y1]: Position, [x2, y2]: Position) {
  const half = (degrees: number) => sin((degrees * degree) / 2) ** 2
  return 2 * earthRadius * asin(sqrt(half(y2 - y1) + cos(y1 * degree) * cos(y2 * degree) * half(x2 - x1)))
}

/** Returns a point on a circle's outline. `share` is the part of a full turn, clockwise from north. */
function onRim({ points: [[x, y]], radius = 0 }: Shape, share: number): Position {
  const [arc, from, heading] = [radius / earthRadius, y * degree, share * 2 * PI]
  const to = asin(sin(from) * cos(arc) + cos(from) * sin(arc) * cos(heading))
  const east = atan2(sin(heading) * sin(arc) * cos(from), cos(arc) - sin(from) * sin(to))
  return [x + east / degree, to / degree]
}

/** Returns the bounding box of the points. */
export function rectangleOver(points: readonly Position[]): Shape {
  const [[west, east], [south, north]] = [0, 1].map((axis) =>
    [Math.min, Math.max].map((outermost) => outermost(...points.map((point) => point[axis]))),
  )
  const corner = (...position: Position) => position
  return {
    kind: 'Rectangle',
    points: [corner(west, south), corner(west, north), corner(east, north), corner(east, south)],
  }
}

/** Creates a rectangle from two opposite corners, or a circle from its centre and a point on its outline. */
export const spanned = (kind: ShapeKind, from: Position, to: Position): Shape =>
  kind === 'Circle' ? { kind, points: [from], radius: metresBetween(from, to) } : rectangleOver([from, to])

export const outlineOf = (shape: Shape) =>
  shape.kind === 'Circle' ? Array.from({ length: 96 }, (_, step) => onRim(shape, step / 96)) : shape.points

export const moved = (shape: Shape, from: Position, to: Position): Shape => ({
  ...shape,
  points: shape.points.map(([x, y]) => [x + to[0] - from[0], y + to[1] - from[1]]),
})

/** A point that the user can drag to change a shape. */
interface Handle {
  position: Position
  /** Returns the shape with this point moved to `to`. */
  at: (to: Position) => Shape
  /** The middle of a polygon's side, which becomes a new corner when it is dragged. */
  isSpare?: boolean
}

export function handlesOf(shape: Shape): Handle[] {
  const { kind, points } = shape
  if (kind === 'Circle') {
    const pulled = (to: Position) => spanned(kind, points[0], to)
    return [
      ...[0, 0.25, 0.5, 0.75].map((share) => ({ position: onRim(shape, share), at: pulled })),
      { position: points[0], at: (to) => ({ ...shape, points: [to] }) },
    ]
  }
  if (kind === 'Rectangle') {
    return points.map((position, index) => ({
      position,
      at: (to) => spanned(kind, points[(index + 2) % 4], to),
    }))
  }
  const between = (before: number, after: number) => (to: Position) => ({
    kind,
    points: [...points.slice(0, before), to, ...points.slice(after)],
  })
  return points.flatMap((position, index): Handle[] => {
    const [x, y] = points[(index + 1) % points.length]
    const middle = [(position[0] + x) / 2, (position[1] + y) / 2] as const
    return [
      { position, at: between(index, index + 1) },
      { position: middle, at: between(index + 1, index + 1), isSpare: true },
    ]
  })
}
