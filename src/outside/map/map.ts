import { getCenter } from 'ol/extent'
import { defaults as gestures } from 'ol/interaction/defaults'
import OlMap from 'ol/Map'
import View, { type State } from 'ol/View'
import { computed, inject, type InjectionKey, ref, shallowRef } from 'vue'
import { boxAround, projected } from './plane'
import type { Position } from './positions'

/** What the map shows in one frame. While it glides, `nextCenter` and `nextResolution` may say where to. */
export interface Frame extends State {
  size: number[]
  isAtRest: boolean
  /** There is time for one piece of work that could wait. The layer that takes it sets this to false. */
  hasTime: boolean
}

/**
 * The library follows the fingers and keeps the view; what is seen are our own elements. With the library's own layers
 * 10,000 vehicles stood after 1.6 s, now after 0.9 at most, and a median frame took up to 33 ms, now 17 (on a processor
 * slowed four times).
 */
export function createMap(centre: Position, zoom: number, minZoom: number, maxZoom: number) {
  const view = new View({
    center: projected(centre),
    zoom,
    minZoom,
    maxZoom,
    constrainResolution: true,
    enableRotation: false,
  })
  const map = new OlMap({
    controls: [],
    interactions: gestures({ altShiftDragRotate: false, pinchRotate: false }),
    // A finger trembles; that is still a tap.
    moveTolerance: 4,
    view,
  })

  const frame = shallowRef<Frame>()
  let [lastTime, lateFrames] = [0, 0]
  map.on('postrender', ({ frameState }) => {
    if (!frameState) return
    const { viewState, size, viewHints, time } = frameState
    // A late frame gets no extra work; every third in a row does, or a slow phone would never draw ahead.
    lateFrames = time - lastTime > 25 ? lateFrames + 1 : 0
    lastTime = time
    frame.value = { ...viewState, size, isAtRest: !viewHints.some(Boolean), hasTime: lateFrames % 3 === 0 }
  })

  /** The whole zoom for which markers and lines are laid out; a zoom on its way stretches them, by a level or so. */
  const level = computed((held: number = zoom) => {
    const { zoom = held, isAtRest } = frame.value ?? {}
    return isAtRest || Math.abs(zoom - held) > 1.15 ? Math.round(zoom) : held
  })

  /** How many `MapWindow`s are open. */
  const windows = ref(0)

  return { map, view, frame, level, windows }
}

export type MapContext = ReturnType<typeof createMap>

export const mapKey: InjectionKey<MapContext> = Symbol('map')

/** The map of the `MapView` around a part. */
export const useMap = () => inject(mapKey)!

/** Milliseconds that the map takes to move by itself. */
export const glide = 250

/** Where a point of the plane is seen. */
export const pixelOf = ([x, y]: number[], { center, resolution, size }: Frame) => [
  size[0] / 2 + (x - center[0]) / resolution,
  size[1] / 2 - (y - center[1]) / resolution,
]

/** The transform that puts an element onto a point, by whole pixels of the screen: between two it would be blurred. */
export function translationTo(point: number[], frame: Frame) {
  const [left, top] = pixelOf(point, frame).map((at) => Math.round(at * devicePixelRatio) / devicePixelRatio)
  return `translate(${left}px, ${top}px)`
}

/** In pixels around what is brought into view: its markers, and on the right the buttons that zoom. */
const padding = [48, 68, 40, 40]

/** Shows all of the positions. With `minZoom` it comes so close even if some of them will be outside. */
export function fitView(
  { map, view }: Pick<MapContext, 'map' | 'view'>,
  positions: readonly Position[],
  { maxZoom, minZoom = 0, duration = 0 }: { maxZoom: number; minZoom?: number; duration?: number },
) {
  if (!positions.length) return
  const box = boxAround(positions)
  const [width, height] = map.getSize()!
  const room = [width - padding[1] - padding[3], height - padding[0] - padding[2]]
  if (view.getZoomForResolution(view.getResolutionForExtent(box, room))! < minZoom)
    view.animate({ center: getCenter(box), zoom: minZoom, duration })
  else view.fit(box, { padding, maxZoom, duration })
}
