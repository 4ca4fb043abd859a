/*
 * Checks that the generated map and the simulated drives on it agree with the data entered in the
 * outings. The first group tests roads, place search and coordinates without a platform. The
 * second compares tracks with mileage, yard and return time, and moves the clock to see how a
 * drive develops.
 */
import { describe, expect, test } from 'vitest'
import { transform } from '../../../src/kit/coordinates.ts'
import { servePlatform } from '../../testing.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { sentCars, trips } from '../vehicle-use/trips.ts'
import { instant, stops, timeOf, track, whereabouts, yardOf } from './movement.ts'
import { distance, toWgs84 } from './province/geometry.ts'
import { addressOf, locate } from './province/places.ts'
import { way } from './province/roads.ts'
import { pointOf, towns } from './province/towns.ts'

const hour = 3_600_000

describe('the generated map', () => {
  test('has a road without gaps to every town', () => {
    const start = locate('省政府大院', towns[0])
    for (const town of towns) {
      const goal = locate('某某公司', town)
      // The start is put in front, so that the gap between it and the first road point is measured
      // too.
      const points = [pointOf(start), ...way(start, goal).map(({ point }) => point)]
      expect(distance(points.at(-1)!, pointOf(goal))).toBeLessThan(1)
      // slice(1) shifts the positions by one, so `points[index]` is the point before `point`.
      expect(Math.max(...points.slice(1).map((point, index) => distance(points[index], point)))).toBeLessThan(
        2000,
      )
    }
  })

  test.each([
    ['去滨江宾馆开会', '南昌市东湖区'],
    ['赣州某某公司', '赣州市'],
    ['九江市修水县一中', '九江市修水县'],
    ['机场', '南昌市'],
  ])('locates the entered destination %s in %s', (typed, region) => {
    expect(addressOf(pointOf(locate(typed, towns[0])))).toContain(region)
  })

  test('returns positions that the client converts to the right point on its map', () => {
    const { longitude, latitude } = toWgs84(towns[0].centre)
    // The client converts WGS 84 positions for its map, so converting there and back may lose at
    // most half a metre.
    expect(distance(transform(longitude, latitude), towns[0].centre)).toBeLessThan(0.5)
  })
})

describe('a simulated vehicle', () => {
  test('has a track that matches the entered mileage, ends at its yard and has a realistic speed', async () => {
    const { platform } = await servePlatform()
    for (const sent of sentCars(platform)
      .rows.filter(({ returndate }) => returndate)
      .slice(-200)) {
      const vehicle = vehicles(platform).get(sent.carid)
      const fixes = track(platform, vehicle, instant(sent.startusetime), instant(sent.returndate))
      // A vehicle without a `keyId` has no track at all.
      if (!vehicle.keyId) expect(fixes).toEqual([])
      if (!fixes.length) continue
      // The entered mileage is in kilometres and the track in metres; 60 metres of difference are
      // allowed.
      expect(Math.abs(fixes.at(-1)!.metres - sent.totalmileage! * 1000)).toBeLessThan(60)
      expect(distance(fixes.at(-1)!.point, pointOf(yardOf(platform, vehicle)))).toBeLessThan(1)
      expect(Math.max(...fixes.map(({ speed }) => speed))).toBeLessThan(130)
    }
  })

  test('drives to its destination and stops there, or drives home if its return is entered early', async () => {
    const { platform, clock, as } = await servePlatform()
    const vehicle = vehicles(platform).rows.find((one) => whereabouts(platform, one).carStatus === '1')!
    // An outing without a return date is still running.
    const sent = sentCars(platform)
      .by('carid', vehicle.carId)
      .find(({ returndate }) => !returndate)!
    const start = instant(sent.startusetime)
    // A distant destination keeps the vehicle on the road long enough for the checks that follow.
    trips(platform).change(sent.bizid, { toplace: '赣州某某公司' })

    const returndate = timeOf({ time: start + 2 * hour })
    const asked = { keyid: vehicle.keyId, startDateStr: sent.startusetime, endDateStr: returndate }
    // Between 60 and 200 km in two hours means an average of 30 to 100 km/h.
    const [{ MILEAGE: early }] = await as('郑军').post('/api/GetMileage', asked)
    expect(early).toBeGreaterThan(60_000)
    expect(early).toBeLessThan(200_000)

    const seen = (end: number) => track(platform, vehicle, start, end).map(({ time, point }) => [time, point])
    for (const hours of [0.3, 2, 5]) {
      clock.time = new Date(start + hours * hour)
      // The track is recorded before the return is entered, for the comparison below.
      const [before, enteredon] = [seen(clock.time.getTime()), timeOf({ time: start + hours * hour })]
      const entered = { ...sent, returndate: enteredon, enteredon }
      sentCars(platform).add(entered)
      // Entering a return may change the way ahead, but not the part already driven.
      expect(seen(instant(enteredon))).toEqual(before)
      clock.time = new Date(start + 30 * hour)
      // The way home may take as long as the way out, plus three hours. For a return after 2
      // hours, the track is requested up to hour 8 and must end before hour 7.
      expect(track(platform, vehicle, start, start + 2 * hours * hour + 4 * hour).at(-1)!.time).toBeLessThan(
        start + 2 * hours * hour + 3 * hour,
      )
      // Restores the running outing, so the next round starts from the same state.
      sentCars(platform).add({ ...sent })
    }

    clock.time = new Date(start + 8 * hour)
    expect(addressOf(stops(platform, vehicle, start, start + 48 * hour).at(-1)!.point)).toContain('赣州市')
    // Although 48 hours are requested, the track must not go beyond the current time, 8 hours
    // after the start.
    expect(track(platform, vehicle, start, start + 48 * hour).at(-1)!.time).toBeLessThanOrEqual(
      start + 8 * hour,
    )
  })
})
