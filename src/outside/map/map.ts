import { getCenter } from 'ol/extent'
import { defaults as gestures } from 'ol/interaction/defaults'
import OlMap from 'ol/Map'
import View, { type State } from 'ol/View'
import { computed, inject, type InjectionKey, ref, shallowRef } from 'vue'
import { boxAround, project } from './plane'
import type { Position } from './positions'

/** The map's view in one frame. During an animation, `nextCenter` and `nextResolution` are its target. */
export interface Frame extends State {
  size: number[]
  isAtRest: boolean
  /** True if the frame has time for one optional task. The layer that runs one sets this to false. */
  hasTime: boolean
}

/**
 * OpenLayers only handles gestures and the view. DOM elements replace its layers: on a CPU slowed four times,
 * 10,000 vehicles appear after 0.9 s instead of 1.6 s, and a median frame takes 17 ms instead of 33 ms.
 */
export function createMap(centre: Position, zoom: number, minZoom: number, maxZoom: number) {
  const view = new View({
    center: project(centre),
    zoom,
    minZoom,
    maxZoom,
    constrainResolution: true,
    enableRotation: false,
  })
  const map = new OlMap({
    controls: [],
    interactions: gestures({ altShiftDragRotate: false, pinchRotate: false }),
    // Pixels that a finger may move during a tap.
    moveTolerance: 4,
    view,
  })

  const frame = shallowRef<Frame>()
  let [lastTime, lateFrames] = [0, 0]
  map.on('postrender', ({ frameState }) => {
    if (!frameState) return
    const { viewState, size, viewHints, time } = frameState
    // Skips optional tasks in late frames, except in every third one: on slow phones, all frames are late.
    lateFrames = time - lastTime > 25 ? lateFrames + 1 : 0
    lastTime = time
    frame.value = { ...viewState, size, isAtRest: !viewHints.some(Boolean), hasTime: lateFrames % 3 === 0 }
  })

  /** Integer zoom level of the drawn layers. During a zoom they are scaled, by about one level at most. */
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

/** Returns the map of the surrounding `MapView`. */
export const useMap = () => inject(mapKey)!

/** Duration of map animations in milliseconds. */
export const glide = 250

/** Converts a projected point to pixels from the map's top left corner. */
export const pixelOf = ([x, y]: number[], { center, resolution, size }: Frame) => [
  size[0] / 2 + (x - center[0]) / resolution,
  size[1] / 2 - (y - center[1]) / resolution,
]

/** Returns the CSS transform that moves an element to a point. Fractions of device pixels would blur it. */
export function translationTo(point: number[], frame: Frame) {
  const [left, top] = pixelOf(point, frame).map((at) => Math.round(at * devicePixelRatio) / devicePixelRatio)
  return `translate(${left}px, ${top}px)`
}

/** Pixels kept free around the positions that `fitView` shows, for markers and the zoom buttons. */
const padding = [48, 68, 40, 40]

/** Shows all positions on the map. `minZoom` takes precedence, even if some are then outside the view. */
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
