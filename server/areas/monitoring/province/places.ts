/*
 * Turns place names into spots on the town grids and points back into addresses. The place list is
 * built once at load from the atlas and the towns, and the lookups in both directions read it. A
 * typed text resolves to a listed place or else to a spot derived from the text, so the same text
 * and town give the same spot. Addresses come from the nearest town's grid, or from the nearest
 * road when the point is outside that town's radius.
 */
import { avenues, districts, institutions, landmarks, placesIn, province, streets } from './atlas.ts'
import { distance, least, noise, type Point } from './geometry.ts'
import { roads } from './roads.ts'
import { gridAt, pointOf, type Spot, spotIn, type Town, townNear, towns } from './towns.ts'

interface Place extends Spot {
  name: string
  point: Point
}

export const places: Place[] = towns.flatMap((town) => {
  const common = /[市县区]$/.test(town.name) ? placesIn(institutions) : []
  const own = [
    ...placesIn(landmarks[town.name]),
    ...common.map((one) => ({ ...one, name: town.name + one.name })),
  ]
  return own.map(({ name, x, y }) => {
    const spot = spotIn(town, x, y)
    return { ...spot, name, point: pointOf(spot) }
  })
})

const nameOf = (names: string[]) => (line: number) => names[line + (names.length - 1) / 2]
export const avenueName = nameOf(avenues.split(' '))
export const streetName = nameOf(streets.split(' '))

/** Returns a random spot in a town, always the same one for the same keys. */
export const someSpot = (town: Town, ...keys: (string | number)[]) =>
  spotIn(
    town,
    (noise('column', ...keys) - 0.5) * town.radius * 1.7,
    (noise('row', ...keys) - 0.5) * town.radius * 1.7,
  )

/** Finds the spot of a typed place: a known one, else one in the town that the text names or in `own`. */
export function locate(text: string, own: Town): Spot {
  const known = places.find(({ name }) => text.includes(name))
  if (known) return known
  // Names match without their suffix. If several towns match, the last in the order of `towns`
  // wins, not the last in the text.
  const mentioned = towns.filter(({ name }) => text.includes(name.replace(/[市县区]$/, '')))
  const town = mentioned.at(-1) ?? own
  // Here the place name must contain the text, so a single character is too vague to count.
  const meant = places.find((place) => place.town === town && text.length > 1 && place.name.includes(text))
  return meant ?? someSpot(town, text)
}

export const searchPlaces = (text: string) => places.filter(({ name }) => text && name.includes(text))

const regionOf = ({ name, city }: Town) => province + city + (name === city ? '' : name)

/** Returns the address of a point, with a known place if one is near. Empty if no road is near. */
export function addressOf(point: Point, radius = 1000) {
  const town = townNear(point)
  const { column, row } = gridAt(town, point)
  if (Math.hypot(column, row) > town.radius) return addressOutside(point, town)
  const district = least(placesIn(districts[town.name]), ({ x, y }) => Math.hypot(x - column, y - row))
  // Column 2.1 and row 3.4 are 0.1 and 0.4 off their lines, so the address uses avenue 2, numbered
  // along the row.
  const off = (line: number) => Math.abs(line - Math.round(line))
  const [street, along] =
    off(column) <= off(row) ? [avenueName(Math.round(column)), row] : [streetName(Math.round(row)), column]
  const number = 1 + Math.round((along + town.radius) * 60)
  const place = least(places, (one) => distance(one.point, point))
  const near = distance(place.point, point) < Math.min(radius, 400) ? `（${place.name}附近）` : ''
  return `${regionOf(town)}${district?.name ?? ''}${street}${number}号${near}`
}

function addressOutside(point: Point, town: Town) {
  const away = ({ line }: { line: Point[] }) => Math.min(...line.map((one) => distance(one, point)))
  const road = least(roads, away)
  if (away(road) < 1000) return regionOf(town) + road.name
  return away(road) < 30_000 ? regionOf(town) : ''
}
