import { Grid, grouped } from './groups'
import { deepestZoom, type Placed, placeOf, positionAt, project, resolutionAt } from './plane'
import type { Marker } from './positions'

/** Size in pixels of a marker together with the plate beside it. */
const [width, height] = [124, 44]
/** Pixels from the marker's centre to the centre of marker and plate together. */
const aside = (width - height) / 2

/** Offsets for markers around a crowded place: four columns, with the plates on alternate sides. */
const slots = [-2, -1, 0, 1].flatMap((column) =>
  Array.from({ length: 41 }, (_, row) => ({ x: (column + 0.5) * width, y: (row - 20) * height, column })),
)
slots.sort((one, other) => Math.hypot(one.x, one.y) - Math.hypot(other.x, other.y))

const overlaps = (one: Placed) => (other: Placed) =>
  other !== one && Math.abs(one.x - other.x) < width && Math.abs(one.y - other.y) < height

/**
 * Moves markers apart that would overlap even at the deepest zoom level, such as vehicles in one yard. Their
 * plates are shown at the left or right.
 */
export function setApart<Item extends Marker>(markers: readonly Item[]): Item[] {
  const resolution = resolutionAt(deepestZoom)
  const spots = markers.map((marker, index) => ({
    ...placeOf(project(marker.position), resolution),
    index,
  }))
  const all = new Grid<Placed>(width)
  spots.forEach((spot) => all.add(spot))
  const crowded = spots.filter((spot) => all.findNear(spot, overlaps(spot)))
  if (!crowded.length) return [...markers]

  const taken = new Grid<Placed>(width)
  const isCrowded = new Set(crowded)
  for (const spot of spots) if (!isCrowded.has(spot)) taken.add(spot)
  const apart = [...markers]
  for (const { x, y, members } of grouped(crowded, width)) {
    for (const { index } of members) {
      const place = slots
        .map((slot) => ({ x: x + slot.x, y: y + slot.y, isLeft: slot.column % 2 !== 0 }))
        .find((place) => !taken.findNear(place, overlaps(place)))
      if (!place) continue
      taken.add(place)
      const middle = { x: place.x + (place.isLeft ? aside : -aside), y: place.y }
      apart[index] = {
        ...markers[index],
        position: positionAt(middle, resolution),
        labelAt: place.isLeft ? 'left' : 'right',
      }
    }
  }
  return apart
}
