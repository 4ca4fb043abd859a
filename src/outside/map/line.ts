import { type Placed, placeOf, project, resolutionAt, tileSide } from './plane'
import type { Position } from './positions'

/** Pixels. Points closer together are skipped, as the line's width would hide them. */
const leastStep = 2
const betweenArrows = 56
/** Pixels by which the two strokes of an arrow extend back and to the side. */
const wing = 2
/** Pixels by which the line's stroke extends beyond its points. */
const rim = 6

/** A point of the line. `along` is its distance in pixels from the start, measured along the line. */
type Bend = Placed & { along: number }

function bendsOf(positions: readonly Position[], zoom: number) {
  const resolution = resolutionAt(zoom)
  const bends: Bend[] = []
  positions.forEach((position, index) => {
    const { x, y } = placeOf(project(position), resolution)
    const last = bends[bends.length - 1] ?? { x, y, along: 0 }
    const step = Math.sqrt((x - last.x) ** 2 + (y - last.y) ** 2)
    if (step >= leastStep || !index || index === positions.length - 1)
      bends.push({ x, y, along: last.along + step })
  })
  return bends
}

/** Returns a function that gives the SVG paths of the line and its arrows in one square of the map. */
export function cutLine(positions: readonly Position[], zoom: number) {
  const bends = bendsOf(positions, zoom)

  return (column: number, row: number) => {
    const [left, top] = [column * tileSide, row * tileSide]
    const at = (x: number, y: number) =>
      `${Math.round((x - left) * 10) / 10} ${Math.round((y - top) * 10) / 10}`
    const spans = (one: number, other: number, start: number) =>
      Math.max(one, other) > start - rim && Math.min(one, other) < start + tileSide + rim

    let [line, arrows] = ['', '']
    let reached: Bend | undefined
    for (let index = 1; index < bends.length; index++) {
      const from = bends[index - 1]
      const to = bends[index]
      if (!spans(from.x, to.x, left) || !spans(from.y, to.y, top)) continue
      line += `${from === reached ? '' : `M${at(from.x, from.y)}`}L${at(to.x, to.y)}`
      reached = to

      const length = to.along - from.along
      const first = (Math.ceil(from.along / betweenArrows - 0.5) + 0.5) * betweenArrows - from.along
      for (let gone = first; gone < length; gone += betweenArrows) {
        const [right, down] = [(to.x - from.x) / length, (to.y - from.y) / length]
        const [x, y] = [from.x + right * gone, from.y + down * gone]
        if (!spans(x, x, left) || !spans(y, y, top)) continue
        const [sum, difference] = [(right + down) * wing, (right - down) * wing]
        arrows += `M${at(x - sum, y + difference)}L${at(x, y)}L${at(x - difference, y - sum)}`
      }
    }
    return { line, arrows }
  }
}
