/*
 * Answers map requests from the generated province instead of a real service. Tiles are drawn on
 * request, and addresses and places share one answer format.
 */
import type { Platform } from '../../core/platform.ts'
import { Refusal } from '../../core/refusal.ts'
import { pictureOf } from './pictures.ts'
import { addressOf, searchPlaces } from './province/places.ts'
import { drawTile } from './province/tiles.ts'

const answer = (result: unknown) => (result ? { status: 'complete', result } : { status: 'no_data' })

/** Simulates the external map service: tiles, addresses and places. The service needs no login. */
export function mapService({ open }: Platform) {
  open.get('/map/appmaptile', ({ query }) => {
    const [z, x, y] = [query.z, query.x, query.y].map(Number)
    // Missing or non-numeric parameters become NaN, which fails the integer test.
    if (![z, x, y].every(Number.isInteger) || z < 0 || z > 18) throw new Refusal('没有这张地图', 404)
    return pictureOf(drawTile(z, x, y))
  })

  open.get('/map/address', ({ query: { location = '', radius } }) => {
    const [longitude, latitude] = location.split(',').map(Number)
    // A missing or unreadable coordinate makes this falsy, so the answer is `no_data`.
    const formattedAddress = longitude && latitude && addressOf([longitude, latitude], Number(radius))
    return answer(formattedAddress && { formattedAddress })
  })

  open.get('/map/places', ({ query }) => {
    const found = searchPlaces(query.keywords ?? '').slice(0, 10)
    // An empty array would count as a result, so the length is tested first.
    return answer(
      found.length &&
        found.map(({ name, point }) => ({ name, address: addressOf(point, 0), position: point })),
    )
  })
}
