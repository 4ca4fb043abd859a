import Feature from 'ol/Feature'
import { LineString, MultiPoint, Polygon } from 'ol/geom'
import Pointer from 'ol/interaction/Pointer'
import VectorLayer from 'ol/layer/Vector'
import type MapBrowserEvent from 'ol/MapBrowserEvent'
import { unByKey } from 'ol/Observable'
import { toLonLat } from 'ol/proj'
import VectorSource from 'ol/source/Vector'
import { onScopeDispose, watchEffect } from 'vue'
import { projected, useLayer, useMap } from './map'
import type { Position } from './positions'

const blue = '#1f66d1'
const line = { 'stroke-color': blue, 'stroke-width': 3 }
const dot = (radius: number, fill: string, rim: string) => ({
  'circle-radius': radius,
  'circle-fill-color': fill,
  'circle-stroke-color': rim,
  'circle-stroke-width': 2,
})
const styles = {
  area: { ...line, 'fill-color': 'rgba(31, 102, 209, 0.16)' },
  path: { ...line, 'stroke-line-dash': [8, 8] },
  spareDots: dot(6, blue, '#fff'),
  dots: dot(10, '#fff', blue),
}

type Sketch = Record<keyof typeof styles, readonly Position[]>

export const areaOf = (outline: readonly Position[]) => new Polygon([[...outline, outline[0]].map(projected)])

/** Keeps a shape, a line that is not yet closed and the points to pull them by on the map. */
export function useSketch(sketch: () => Sketch) {
  for (const name of Object.keys(styles) as (keyof Sketch)[]) {
    const feature = new Feature()
    const source = new VectorSource({ features: [feature] })
    useLayer(new VectorLayer({ source, style: styles[name], zIndex: 1, updateWhileInteracting: true }))
    watchEffect(() => {
      const points = sketch()[name]
      if (!points.length) feature.setGeometry(undefined)
      else if (name === 'area') feature.setGeometry(areaOf(points))
      else feature.setGeometry(new (name === 'path' ? LineString : MultiPoint)(points.map(projected)))
    })
  }
}

/** What one finger does from where it went down. */
export interface Pull {
  to: (position: Position) => void
  /** It counts if the finger has moved and no second one came. */
  end: (counts: boolean) => void
}

/** One finger works on the shape where `press` takes it; anywhere else, and with two, the map moves. */
export function useFinger(on: { press: (at: Position) => Pull | undefined; tap: (at: Position) => void }) {
  const map = useMap()
  const positionOf = ({ coordinate }: MapBrowserEvent) => toLonLat(coordinate) as unknown as Position
  const isAlone = ({ activePointers = [] }: MapBrowserEvent) => activePointers.length < 2
  let pull: Pull | undefined
  let hasMoved = false

  function end(counts: boolean) {
    pull?.end(counts)
    pull = undefined
    return false
  }

  const finger = new Pointer({
    handleDownEvent(event) {
      hasMoved = false
      pull = isAlone(event) ? on.press(positionOf(event)) : undefined
      return Boolean(pull)
    },
    handleDragEvent(event) {
      hasMoved = true
      if (isAlone(event)) pull?.to(positionOf(event))
      else end(false)
    },
    handleUpEvent: ({ originalEvent }) => end(hasMoved && originalEvent.type !== 'pointercancel'),
  })
  map.addInteraction(finger)
  const listeners = [
    map.on('click', (event) => void on.tap(positionOf(event))),
    // Two corners set in quick succession are no wish to zoom.
    map.on('dblclick', () => false),
  ]
  onScopeDispose(() => {
    unByKey(listeners)
    map.removeInteraction(finger)
  })

  /** How far apart two positions are on the screen. */
  return (one: Position, other: Position) => {
    const [[x1, y1], [x2, y2]] = [one, other].map(projected)
    return Math.hypot(x2 - x1, y2 - y1) / map.getView().getResolution()!
  }
}
