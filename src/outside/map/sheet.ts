import { computed, onScopeDispose, watchEffect } from 'vue'
import { type Frame, translationTo, useMap } from './map'
import { placeOf, pointOf, resolutionAt, squareKey, tileSide } from './plane'

/** The content of a map layer at one zoom level. The layer is divided into squares. */
export interface Plan {
  zoom: number
  /** Creates a square's element, or nothing if it is empty. Vue components would take five times as long. */
  draw: (column: number, row: number) => HTMLElement | SVGElement | undefined
  /** Side length of a square in pixels; `tileSide` by default. */
  side?: number
  /** While the map zooms, moves the content of the squares but keeps its size. */
  keepsSizes?: boolean
}

interface Square {
  key: number
  column: number
  row: number
}

/** Pixels around the view in which squares are drawn in advance, one per frame. */
const ahead = 96

/**
 * Creates a map layer that consists of squares. Only squares in and near the view exist, and the layer moves
 * as a whole. So panning stays fast with any amount of content.
 */
export function createSheet(name: string, { zoom, draw, side = tileSide, keepsSizes }: Plan) {
  const element = document.createElement('div')
  element.className = `sheet ${name}`
  const own = resolutionAt(zoom)
  const drawn = new Map<number, Element | undefined>()
  /** The square at the layer's origin, chosen near the view: CSS lengths can't span the whole world. */
  let corner: Square | undefined
  let shownScale = 0

  function squaresIn(
    { center, resolution, nextCenter, nextResolution = 0, size }: Frame,
    margin: number,
    isWanted = isMissing,
  ) {
    // While the map animates to this zoom level, squares are drawn around its destination.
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

  /** Removes at most `most` squares that are far from the view. */
  function drop(frame: Frame, most: number) {
    const kept = new Set(squaresIn(frame, ahead + 32, () => true).map(({ key }) => key))
    for (const [key, content] of drawn) {
      if (kept.has(key) || (content && most-- <= 0)) continue
      content?.remove()
      drawn.delete(key)
    }
  }

  /** Draws missing squares. Returns false if some are left for the next frame. */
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

/** Adds a layer to the map, and recreates it when the zoom level or a dependency of `plan` changes. */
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
