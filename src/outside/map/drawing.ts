import Polygon from 'ol/geom/Polygon'
import Pointer from 'ol/interaction/Pointer'
import type MapBrowserEvent from 'ol/MapBrowserEvent'
import { unByKey } from 'ol/Observable'
import { toLonLat } from 'ol/proj'
import { onScopeDispose } from 'vue'
import { useMap } from './map'
import { project } from './plane'
import type { Position } from './positions'

export const areaOf = (outline: readonly Position[]) => new Polygon([[...outline, outline[0]].map(project)])

/** A drag with one finger, from press to release. */
export interface Pull {
  to: (position: Position) => void
  /** `counts` is false if the finger didn't move, or if a second finger cancelled the drag. */
  end: (counts: boolean) => void
}

/** Handles taps and one-finger drags. The map moves if `press` returns nothing, or with two fingers. */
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
    // Stops a double tap, which may set two corners, from zooming the map.
    map.on('dblclick', () => false),
  ]
  onScopeDispose(() => {
    unByKey(listeners)
    map.removeInteraction(finger)
  })

  /** Returns the distance between two positions on the screen in pixels. */
  return (one: Position, other: Position) => {
    const [[x1, y1], [x2, y2]] = [one, other].map(project)
    return Math.hypot(x2 - x1, y2 - y1) / view.getResolution()!
  }
}
