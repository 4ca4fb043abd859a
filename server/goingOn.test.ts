/*
 * Checks that the sample data keep growing plausibly while a platform runs for weeks or months.
 * The tests move `clock.time` forward and then send a request, because the requests below `/api`
 * are what trigger a round of new records. Moving the clock alone adds nothing.
 */
import { expect, test } from 'vitest'
import { vehiclesOf } from './areas/fleet/index.ts'
import { vehicles } from './areas/fleet/vehicles.ts'
import { instant, mileage } from './areas/monitoring/movement.ts'
import { sentCars, trips, tripStatus } from './areas/vehicle-use/trips.ts'
import { servePlatform } from './testing.ts'

test('as time passes, the sample vehicles make new trips, but the trips of the sample accounts do not change', async () => {
  const { platform, clock, as } = await servePlatform(undefined, { goesOn: true })
  const seeded = platform.time()
  const ownTrips = () => trips(platform).by('username', '李明')
  const before = ownTrips()
  const stillMaps: string[] = []

  // Each step is longer than the ten minutes between rounds, so its first request adds records.
  // Together they cover about 44 days.
  for (const minutes of [15, 11 * 60, 3 * 24 * 60 + 300, 40 * 24 * 60 + 420, 35, 35, 35]) {
    clock.time = new Date(clock.time.getTime() + minutes * 60_000)
    for (const name of ['李明', '郑军', '何婷']) {
      const { onlineCount } = await as(name).post('/api/getMapDetailInfo', {})
      // The count is the key of `onlineCount`, so a key of `0` means that no car is moving. Seven
      // steps with three users give 21 maps.
      if ('0' in onlineCount) stillMaps.push(`${name} at ${platform.time()}`)
    }
  }
  // Some maps may show no moving car, as when the only one on a trip waits for its passengers.
  expect(stillMaps.length, stillMaps.join()).toBeLessThan(4)
  expect(ownTrips()).toEqual(before)
  const daysAgo = (time?: string) => (clock.time.getTime() - instant(time)) / 86_400_000
  const away = trips(platform).by('isapproval', tripStatus.dispatched)
  // Few vehicles may be more than a day overdue, so trips must also get finished.
  expect(away.filter(({ prereturntime }) => daysAgo(prereturntime) > 1).length).toBeLessThan(15)

  // A trip that is still under way gets an empty string, which sorts before `seeded` and is left
  // out.
  const since = sentCars(platform).rows.filter(({ returndate = '' }) => returndate > seeded)
  expect(since.filter(({ returndate }) => daysAgo(returndate) < 7).length).toBeGreaterThan(30)
  // Old trips prove that the long gap was filled, and not just its last days.
  expect(since.filter(({ returndate }) => daysAgo(returndate) > 14).length).toBeGreaterThan(500)
  for (const { carid, startusetime, returndate, totalmileage } of since) {
    const metres = mileage(
      platform,
      vehicles(platform).get(carid),
      instant(startusetime),
      instant(returndate),
    )
    // With 0 digits, the difference must stay below half a kilometre.
    expect(totalmileage).toBeCloseTo(metres / 1000, 0)
  }
})

test('after half a year, the sample fleets are still active, and no car or driver had two trips at once', async () => {
  const { platform, clock, as } = await servePlatform(undefined, { goesOn: true })
  const home = async (name: string) => (await as(name).post('/api/GetCarStatisticsCalcu')).data
  const before = await home('陈静')
  // Jumps to March 12 and then 181 days further, with one request at each stop to fill the gap.
  for (const day of ['03-12', '09-09']) {
    clock.time = new Date(`2026-${day}T10:00`)
    await home('陈静')
  }

  expect((await home('陈静')).carcountrate.value).toBeGreaterThan(before.carcountrate.value * 0.7)
  expect((await home('郑军')).repaircount.value).toBeGreaterThan(15)
  const terms = vehiclesOf(platform, as('郑军').user).flatMap((car) => [car.insnumberEdate, car.buyDate])
  // Terms may have run out at most 15 days before September 9, and may last at most a year after
  // it, so they are being renewed.
  expect(terms.filter((day) => day < '2026-08-25' || day > '2027-09-09')).toEqual([])

  const sent = sentCars(platform).rows.filter(({ carid }) => carid)
  // Finds a trip that starts while another of the same car or driver is under way. The strict `<`
  // keeps a trip from matching itself, and `'9'` sorts after the dates, so a trip without a return
  // counts as still open.
  const twice = sent.filter((one) =>
    [...sentCars(platform).by('carid', one.carid), ...sentCars(platform).by('driverId', one.driverId)].some(
      (other) =>
        other.startusetime! < one.startusetime! &&
        one.returndate &&
        one.startusetime! < (other.returndate ?? '9'),
    ),
  )
  expect(twice).toEqual([])
}, 60_000)
