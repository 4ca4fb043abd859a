import dayjs from 'dayjs'
import { dictionary, useReasons } from '../../core/dictionaries.ts'
import { organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { nextKey } from '../../core/records.ts'
import { Chance } from '../../core/samples/chance.ts'
import { written } from '../../core/time.ts'
import type { User } from '../../core/users.ts'
import { drivers, type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { instant, mileage, yardOf } from '../monitoring/movement.ts'
import { destination, feesOf } from './sampleWays.ts'
import { kind, sentCars, status, trips } from './trips.ts'

/**
 * A fleet's everyday trips are too many to be played step by step: they are written as they ended, without
 * their approval. The accounts' fleet has them since last year began. All years of the others would not fit,
 * so they have the thirty days that the homes look at, and the same days a year before.
 */

export interface Fleet {
  orgId: string
  staff: User[]
  isComplete: boolean
}

const minute = 60_000
const day = 24 * 60 * minute
/** Too short for errands at the place, so a car's way there is measured once. */
const inTown = 110

export function seedRoutine(platform: Platform, fleets: Fleet[]) {
  const chance = new Chance(31)
  const today = dayjs(platform.now()).startOf('day')
  const first = today.subtract(1, 'year').startOf('year')
  const all = Array.from({ length: today.diff(first, 'day') }, (_, index) => first.add(index, 'day'))
  const working = all.filter((date) => ![0, 6].includes(date.day())).map((date) => date.valueOf())
  const ends = [today.subtract(1, 'year').valueOf(), today.valueOf()]
  const recent = working.filter((date) => ends.some((end) => date < end && date >= end - 29 * day))

  for (const fleet of fleets) {
    const own = vehicles(platform).by('orgId', fleet.orgId)
    const cars = own.filter(({ driverId }) => driverId).map((car) => routineOf(platform, chance, fleet, car))
    for (const date of fleet.isComplete ? working : recent) {
      const free = cars.filter(({ isFree }) => isFree(date))
      const wanted = Math.floor(own.length * (fleet.isComplete ? 0.28 : 0.2) + chance.share())
      for (let count = 0; count < wanted && free.length; count++)
        free.splice(chance.between(0, free.length - 1), 1)[0].drive(date)
    }
  }

  // A car's records are read in the order in which they were written.
  const start = ({ startusetime = '9' }) => startusetime
  for (const sent of sentCars(platform).rows.sort((one, other) => (start(one) < start(other) ? -1 : 1))) {
    sentCars(platform).remove(sent.carSendId)
    sentCars(platform).add(sent)
  }
}

function routineOf(platform: Platform, chance: Chance, { staff, isComplete }: Fleet, vehicle: Vehicle) {
  const { carId, orgId, driverId } = vehicle
  const yard = yardOf(platform, vehicle)
  const usual = Array.from({ length: isComplete ? 8 : 2 }, () => destination(chance, yard, 2))
  const measured = new Map<object, number>()
  const registered = instant(`${vehicle.initalldate} 00:00`)
  const taken = sentCars(platform)
    .by('carid', carId)
    .map(({ startusetime, returndate }) => [instant(startusetime), instant(returndate) || Infinity])

  const isFree = (date: number) =>
    date > registered && !taken.some(([from, to]) => from < date + day && to > date)

  function drive(date: number) {
    const isLong = isComplete && chance.happens(0.15)
    const minutes = isLong ? chance.between(6, 9) * 60 : inTown
    const place = isLong ? destination(chance, yard, minutes / 60) : chance.pick(usual)
    const start = date + (isLong ? chance.between(16, 18) : chance.between(16, 31)) * 30 * minute
    const after = (minutes: number) => written(new Date(start + minutes * minute))
    const [filed, departure, end, back] = [-chance.between(20, 45), 0, minutes, minutes + 20].map(after)
    const applicant = chance.pick(staff)
    const unit = organisation(platform, applicant.unitId)
    const { bizid } = trips(platform).add({
      bizid: nextKey(platform, `YC${filed.slice(0, 10).replaceAll('-', '')}`),
      // No process has this key: its history is empty.
      processInstanceId: '0',
      isapproval: status.rated,
      isscore: '1',
      carUseModel: kind.normal,
      ispatchorder: '0',
      orgId: applicant.orgId,
      orgName: organisation(platform, applicant.orgId).orgName,
      parentOrgId: unit.orgId,
      parentOrgName: unit.orgName,
      fleetid: orgId,
      fleetname: organisation(platform, orgId).orgName,
      userid: applicant.userId,
      username: applicant.username,
      usermobile: applicant.mobile,
      contactsname: applicant.name,
      contactsmobile: applicant.mobile,
      usernum: String(chance.between(1, 4)),
      usereason: chance.pick(dictionary(useReasons)).dicDisplay,
      createdon: filed,
      preusetime: departure,
      prereturntime: end,
      startplace: unit.orgName,
      ...place,
    })
    const { carSendId } = sentCars(platform).add({
      carSendId: nextKey(platform, 'PC', 7),
      bizid,
      carid: carId,
      carno: vehicle.carNo,
      carModel: vehicle.tCarModelId,
      driverId,
      driverName: drivers(platform).get(driverId).name,
      startusetime: departure,
      endusetime: end,
      returndate: back,
      driverscore: chance.between(4, 5),
    })
    const kilometres = measured.get(place) ?? mileage(platform, vehicle, start, instant(back)) / 1000
    measured.set(place, kilometres)
    sentCars(platform).change(carSendId, feesOf(chance, vehicle, kilometres))
  }

  return { isFree, drive }
}
