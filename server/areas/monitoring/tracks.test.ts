/*
 * Tests the track endpoints against the trips on record, through a served platform with its sample
 * data. finished supplies the trips that are over, and spanOf turns one of them into the period
 * that the endpoints expect. The first two tests compare track lengths with recorded mileages; the
 * others check who may ask for which car and period.
 */
import { expect, test } from 'vitest'
import { servePlatform } from '../../testing.ts'
import { vehicleOnRecord } from '../fleet/vehicles.ts'
import { isLease, sentCars, trips } from '../vehicle-use/trips.ts'
import { users } from '../../core/users.ts'

async function finished() {
  const served = await servePlatform()
  // Keeps cars that are back and whose vehicle has a keyId, which `/api/GetMileage` needs to find
  // it.
  const back = sentCars(served.platform).rows.filter(
    ({ carid, returndate }) => carid && returndate && vehicleOnRecord(served.platform, carid).keyId,
  )
  return { ...served, back }
}

const spanOf = ({
  carid,
  startusetime,
  returndate,
}: {
  carid: string
  startusetime?: string
  returndate?: string
}) => ({
  carid,
  startDateStr: startusetime,
  endDateStr: returndate,
})

test('the track of a finished trip is as long as the mileage that the trip shows', async () => {
  const { as, back } = await finished()
  const admin = as('郑军')
  // Takes an even sample of at most 60 cars: with 150 of them, every third is tested.
  for (const { bizid } of back.filter((_, index) => index % Math.ceil(back.length / 60) === 0)) {
    for (const row of await admin.post('/api/getInfoByBizid', { bizid })) {
      // A trip can also include cars that finished leaves out, such as those still on the road.
      if (!back.some(({ carSendId }) => carSendId === row.carSendId)) continue
      const points = await admin.post('/api/getCarTrailInfo', spanOf(row))
      // The distance is text such as "12.3km", from which parseFloat takes the number. Precision 0
      // allows a difference of less than half a kilometre.
      expect(parseFloat(points.at(-1)?.distance ?? '0'), bizid).toBeCloseTo(row.totalmileage, 0)
      // Asking by car and period must return the same row as asking by trip.
      expect(await admin.post('/api/getInfoByBizid', spanOf(row))).toContainEqual(row)
    }
  }
})

test('if several cars are sent on one trip, the track of each is as long as its recorded mileage', async () => {
  const { platform, as, back } = await finished()
  const together = back.filter(({ bizid }) => back.filter((sent) => sent.bizid === bizid).length > 1)
  const admin = as('郑军')
  for (const { carid, startusetime, returndate, totalmileage } of together.slice(-10)) {
    const span = { startDateStr: startusetime, endDateStr: returndate }
    const { keyId: keyid } = vehicleOnRecord(platform, carid)
    const [{ MILEAGE }] = await admin.post('/api/GetMileage', { keyid, ...span })
    const track = await admin.post('/api/getCarTrailInfo', { carid, ...span })
    // Both figures must agree to the digit shown, though one comes from the mileage in metres and
    // the other from the last point of the track.
    expect(`${(MILEAGE / 1000).toFixed(1)}km`).toBe(track.at(-1).distance)
    expect(MILEAGE / 1000).toBeCloseTo(totalmileage!, 0)
  }
})

test('a dispatcher can load the mileage of a car in their own fleet, but a leasing company cannot', async () => {
  const { platform, as, back } = await finished()
  const {
    carid,
    startusetime: startDateStr,
    returndate: endDateStr,
  } = back.find(({ carid }) => vehicleOnRecord(platform, carid).orgId === as('孙丽').user.orgId)!
  const asked = { keyid: vehicleOnRecord(platform, carid).keyId, startDateStr, endDateStr }
  expect(await as('孙丽').post('/api/GetMileage', asked)).toMatchObject([{}])
  expect(await as('何婷').post('/api/GetMileage', asked)).toMatchObject({ code: '403' })
})

test('an applicant can see the track of a leased car only for the hours of their own trip', async () => {
  const { platform, as, back } = await finished()
  const sent = back.findLast(({ bizid }) => {
    const trip = trips(platform).get(bizid)
    return isLease(trip) && users(platform).find(trip.userid)?.username === '李明'
  })!
  for (const path of ['/api/getCarTrailInfo', '/api/getCarParking', '/api/getCarSpeedAndTime']) {
    expect(await as('李明').post(path, spanOf(sent))).toBeInstanceOf(Array)
    // Extends the period to the end of the day of return. No outing covers that, so the request
    // must fail although its start is valid.
    const longer = { ...spanOf(sent), endDateStr: `${sent.returndate!.slice(0, 10)} 23:59:59` }
    expect(await as('李明').post(path, longer)).toMatchObject({ code: '403' })
  }
  // Listing outings by car requires the right to see the car itself; an own trip with it isn't
  // enough.
  expect(await as('李明').post('/api/getInfoByBizid', spanOf(sent))).toMatchObject({ code: '403' })
})
