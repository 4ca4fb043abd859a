/*
 * Fills the working days from a first date until yesterday with trips that are stored already
 * finished. For each fleet, cars are paired with drivers once; each pair is a closure that tells
 * whether it can drive on a day and writes one trip when asked. The closures look at the sent cars
 * as they were stored when the pairs were made, so the pairs are built before the first trip is
 * added. Days and times are compared as text, which works because their parts have fixed widths.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { dictionary } from '../../core/dictionaries.ts'
import { organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { nextKey } from '../../core/records.ts'
import type { Chance } from '../../core/samples/chance.ts'
import { formatTime } from '../../core/time.ts'
import type { User } from '../../core/users.ts'
import { type Driver, drivers, type Vehicle, vehicles, whyBlocked } from '../fleet/vehicles.ts'
import { roundTrip, yardOf } from '../monitoring/movement.ts'
import { outUntil } from './outings.ts'
import { destination, feesOf } from './sampleWays.ts'
import { countsAsOuting, type SentCar, sentCars, tripKind, trips, tripStatus } from './trips.ts'

// Adds a fleet's everyday trips as finished records, since simulating each step would take too long.
// Each car has a few usual routes, which are measured once.

export interface Fleet {
  orgId: string
  staff: User[]
}

/** Average number of a fleet's cars that are out on a working day. */
const demand = (cars: number) => cars * (cars > 10 ? 0.3 : 0.23)
/** Share of the trips that leave the town. */
const overland = 0.45
const holidays = /-(01-01|05-0[1-3]|10-0[1-7])$/

/** Adds trips on the working days from `first` until yesterday, besides those already stored. */
export function writeRoutine(platform: Platform, chance: Chance, fleets: Fleet[], first: Dayjs) {
  const days = workingDays(first, dayjs(platform.now()))
  if (!days.length) return
  const teams = fleets.map((fleet) => crewsOf(platform, chance, fleet))

  for (const day of days) {
    for (const crews of teams) {
      const held = crews.filter(({ isHeld }) => isHeld(day))
      const free = held.filter(({ isFree }) => isFree(day))
      const working = held.filter(({ isWorking }) => isWorking(day))
      // Rounds at random, so that the average over many days keeps the fraction. Eight cars give a
      // demand of 1.84: a share of 0.1 makes it 1, a share of 0.5 makes it 2. Cars already out on
      // stored trips are subtracted, and a result of zero or less adds nothing.
      const tripsToAdd = Math.floor(demand(crews.length) + chance.share()) - working.length
      // Each drawn pair is taken out of `free`, because `isFree` does not see the trips added
      // here. Otherwise a car could be drawn twice for one day.
      for (let count = 0; count < tripsToAdd && free.length; count++)
        free.splice(chance.between(0, free.length - 1), 1)[0].drive(day)
    }
  }

  // Stores the records again by departure, because readers expect a car's records in that order.
  const start = ({ startusetime = '9' }) => startusetime
  // A bare day is a prefix of a full time and sorts before it, so trips on the first day are
  // included. A record without a start counts as '9' and comes last.
  const since = sentCars(platform).rows.filter((sent) => start(sent) >= days[0])
  for (const sent of since.sort((one, other) => (start(one) < start(other) ? -1 : 1))) {
    sentCars(platform).remove(sent.carSendId)
    sentCars(platform).add(sent)
  }
}

export const isWorkingDay = (date: Dayjs) =>
  ![0, 6].includes(date.day()) && !holidays.test(date.format('YYYY-MM-DD'))

/**
 * Counts whole days, so today is left out: from 2 March 00:00 to 5 March 10:00 the difference is
 * 3, which gives the 2nd, 3rd and 4th.
 */
const workingDays = (first: Dayjs, now: Dayjs) =>
  Array.from({ length: Math.max(0, now.diff(first, 'day')) }, (_, index) => first.add(index, 'day'))
    .filter(isWorkingDay)
    .map((date) => date.format('YYYY-MM-DD'))

/** Pairs each car with its own driver, else with a driver who has no car. Leaves out cars without either. */
function crewsOf(platform: Platform, chance: Chance, fleet: Fleet) {
  const spare = drivers(platform)
    .by('orgId', fleet.orgId)
    .filter(({ driverId }) => !vehicles(platform).by('driverId', driverId).length)
  return vehicles(platform)
    .by('orgId', fleet.orgId)
    .filter((vehicle) => !whyBlocked(platform, vehicle))
    .flatMap((vehicle) => {
      // `pop` runs only for a car without a driver of its own, and it removes the driver from the
      // list, so no spare driver gets two cars.
      const driver = drivers(platform).find(vehicle.driverId) ?? spare.pop()
      return driver ? [crew(platform, chance, fleet, vehicle, driver)] : []
    })
}

function crew(platform: Platform, chance: Chance, { orgId, staff }: Fleet, vehicle: Vehicle, driver: Driver) {
  const unit = organisation(platform, staff[0].unitId)
  const ways = (count: number, hours: number) =>
    Array.from({ length: count }, () => {
      const place = destination(chance, yardOf(platform, vehicle), hours)
      return { place, ...roundTrip(platform, vehicle, { startplace: unit.orgName, ...place }) }
    })
  // Two hours allow only places with no travel time; eight allow 0.3 to 2.2 hours each way.
  const [near, far] = [ways(3, 2), ways(4, 8)]
  const taken = [
    ...sentCars(platform).by('carid', vehicle.carId),
    ...sentCars(platform).by('driverId', driver.driverId),
  ]
  // A missing end counts as '9' and keeps the record open. A trip from the 3rd to noon on the 5th
  // blocks the 3rd, 4th and 5th.
  const isOut = (sent: SentCar, day: string) =>
    (sent.startusetime ?? '9').slice(0, 10) <= day &&
    (outUntil(sent) ?? '9') >= day &&
    countsAsOuting(platform, sent)
  const isOverdue = ({ bizid, returndate }: SentCar, day: string) =>
    !returndate && trips(platform).get(bizid).prereturntime < day

  function drive(day: string) {
    const isFar = chance.happens(overland)
    const { place, kilometres, minutes: driving } = chance.pick(isFar ? far : near)
    // Keeps the stay short: `movement.ts` adds errands, and thus kilometres, to a longer one.
    const minutes = Math.ceil(driving / 10) * 10 + chance.between(isFar ? 9 : 4, 13) * 10
    const start = chance.between(16, isFar ? 19 : 30) * 30
    // `setMinutes` carries values outside 0 to 59 into the hours, so 480 becomes 08:00 and a
    // filing 30 minutes earlier becomes 07:30.
    const at = (later: number) => formatTime(new Date(new Date(`${day}T00:00`).setMinutes(start + later)))
    const [filed, departure, end, back] = [-chance.between(20, 45), 0, minutes - 10, minutes].map(at)
    const applicant = chance.pick(staff)
    const { bizid } = trips(platform).add({
      bizid: nextKey(platform, `YC${day.replaceAll('-', '')}`),
      processInstanceId: '',
      isapproval: tripStatus.rated,
      isscore: '1',
      carUseModel: tripKind.normal,
      ispatchorder: '0',
      orgId: applicant.orgId,
      orgName: organisation(platform, applicant.orgId).orgName,
      parentOrgId: unit.orgId,
      parentOrgName: unit.orgName,
      fleetid: orgId,
      fleetname: organisation(platform, orgId).orgName,
      userid: applicant.userId,
      username: applicant.username,
      passengerId: applicant.userId,
      usermobile: applicant.mobile,
      contactsname: applicant.name,
      contactsmobile: applicant.mobile,
      usernum: String(chance.between(1, 4) * Math.floor(vehicle.loadnumber / 5)),
      usereason: chance.pick(dictionary('useReasons')).dicDisplay,
      createdon: filed,
      preusetime: departure,
      prereturntime: end,
      startplace: unit.orgName,
      toplace: place.toplace,
      placetype: place.placetype,
    })
    sentCars(platform).add({
      carSendId: nextKey(platform, 'PC', 7),
      bizid,
      carid: vehicle.carId,
      carno: vehicle.carNo,
      carModel: vehicle.tCarModelId,
      driverId: driver.driverId,
      driverName: driver.name,
      startusetime: departure,
      endusetime: end,
      returndate: back,
      driverscore: chance.between(4, 5),
      ...feesOf(chance, vehicle, kilometres),
    })
  }

  return {
    isHeld: (day: string) => day > vehicle.initalldate,
    isFree: (day: string) => !taken.some((sent) => isOut(sent, day)),
    // An overdue car does not count as working.
    isWorking: (day: string) => taken.some((sent) => isOut(sent, day) && !isOverdue(sent, day)),
    drive,
  }
}
