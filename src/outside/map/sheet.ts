import { computed, onScopeDispose, watchEffect } from 'vue'
import { type Frame, translationTo, useMap } from './map'
import { placeOf, pointOf, resolutionAt, squareKey, tileSide } from './plane'

/** What is on a sheet at one zoom. */
export interface Plan {
  zoom: number
  /** Makes a square, if there is something in it. Plain elements: components would cost five times as much. */
  draw: (column: number, row: number) => HTMLElement | SVGElement | undefined
  /** Of a square, in pixels; a tile's by default. */
  side?: number
  /** Between two zooms the squares are stretched, but not what is in them. */
  keepsSizes?: boolean
}

interface Square {
  key: number
  column: number
  row: number
}

/** So many pixels around the view are drawn ahead, one square in a frame. */
const ahead = 96

/**
 * A layer as a sheet of squares, of which only those in and around the view exist. A square is drawn once and
 * the sheet moves as a whole, so that panning costs next to nothing, however much is on it.
 */
export function createSheet(name: string, { zoom, draw, side = tileSide, keepsSizes }: Plan) {
  const element = document.createElement('div')
  element.className = `sheet ${name}`
  const own = resolutionAt(zoom)
  const drawn = new Map<number, Element | undefined>()
  /** The square at the sheet's corner is one near the view: the world is too wide for a browser's lengths. */
  let corner: Square | undefined
  let shownScale = 0

  function squaresIn(
    { center, resolution, nextCenter, nextResolution = 0, size }: Frame,
    margin: number,
    isWanted = isMissing,
  ) {
    // A sheet of the zoom to which the map glides is drawn for its arrival.
    const isAwaited = Math.abs(nextResolution / own - 1) < 0.01
    const { x, y } = placeOf((isAwaited && nextCenter) || center, own)
    const [across, down] = size.map((length) => (length / 2 + margin) * (isAwaited ? 1 : resolution / own))
    const squares: Square[] = []
    for (let row = Math.floor((y - down) / side); row * side < y + down; row++) {
      for (let column = Math.floor((x - across) / side); column * side < x + across; column++)
        squares.push({ key: squareKey(column, row), column, row })
    }
    const away = ({ column, row }: Square) =>
      Math.max(Math.abs((column + 0.5) * side - x) - across, Math.abs((row + 0.5) * side - y) - down)
    return squares.filter(isWanted).sort((one, other) => away(one) - away(other))
  }

  const isMissing = ({ key }: Square) => !drawn.has(key)

  function add(square: Square) {
    const { key, column, row } = square
    const content = draw(column, row)
    drawn.set(key, content)
    if (!content) return false
    corner ??= square
    content.style.left = `${(column - corner.column) * 100}%`
    content.style.top = `${(row - corner.row) * 100}%`
    element.append(content)
    return true
  }

  /** Those far from the view go, again a few at a time. */
  function drop(frame: Frame, most: number) {
    const kept = new Set(squaresIn(frame, ahead + 32, () => true).map(({ key }) => key))
    for (const [key, content] of drawn) {
      if (kept.has(key) || (content && most-- <= 0)) continue
      content?.remove()
      drawn.delete(key)
    }
  }

  /** Tells whether all is drawn; else it wants another frame. */
  function fill(frame: Frame) {
    const missing = squaresIn(frame, ahead)
    if (!missing.length) return true
    let added = squaresIn(frame, 0).filter(add).length
    if (!added && frame.hasTime && missing.filter(isMissing).some(add)) added++
    if (added) {
      frame.hasTime = false
      drop(frame, 2 * added)
    }
    return !missing.some(isMissing)
  }

  function move(frame: Frame) {
    if (!corner) return
    const scale = Math.round((own / frame.resolution) * 1e5) / 1e5
    const place = translationTo(pointOf({ x: corner.column * side, y: corner.row * side }, own), frame)
    element.style.transform = keepsSizes || scale === 1 ? place : `${place} scale(${scale})`
    if (scale !== shownScale)
      element.style.width = element.style.height = `${side * (keepsSizes ? scale : 1)}px`
    shownScale = scale
  }

  return { element, zoom, fill, move }
}

export type Sheet = ReturnType<typeof createSheet>

/** Keeps a sheet on the map while the layer lives; a new one when the zoom changes, or anything that `plan` reads. */
export function useSheet(name: string, plan: (zoom: number) => Plan) {
  const { map, frame, level } = useMap()
  const wanted = computed(() => createSheet(name, plan(level.value)))
  let shown: Sheet | undefined
  onScopeDispose(() => shown?.element.remove())

  watchEffect(() => {
    if (!frame.value) return
    if (shown !== wanted.value) {
      shown?.element.remove()
      shown = wanted.value
      map.getOverlayContainer()!.append(shown.element)
    }
    if (!shown.fill(frame.value)) map.render()
    shown.move(frame.value)
  })
}
