import Polygon from 'ol/geom/Polygon'
import Pointer from 'ol/interaction/Pointer'
import type MapBrowserEvent from 'ol/MapBrowserEvent'
import { unByKey } from 'ol/Observable'
import { toLonLat } from 'ol/proj'
import { onScopeDispose } from 'vue'
import { useMap } from './map'
import { projected } from './plane'
import type { Position } from './positions'

export const areaOf = (outline: readonly Position[]) => new Polygon([[...outline, outline[0]].map(projected)])

/** What one finger does from where it went down. */
export interface Pull {
  to: (position: Position) => void
  /** It counts if the finger has moved and no second one came. */
  end: (counts: boolean) => void
}

/** One finger works on the shape where `press` takes it; anywhere else, and with two, the map moves. */
export function useFinger(on: { press: (at: Position) => Pull | undefined; tap: (at: Position) => void }) {
  const { map, view } = useMap()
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
    return Math.hypot(x2 - x1, y2 - y1) / view.getResolution()!
  }
}
