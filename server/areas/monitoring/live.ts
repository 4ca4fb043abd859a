/*
 * Answers what the map and the vehicle panel ask about the present: counters, position, running
 * order and engine data. The state and the last position come from whereabouts(), and a vehicle
 * without a last position yields an empty list or blank fields. Engine data and totals aren't
 * stored anywhere but are calculated at each request from speed, mileage and a noise value based
 * on the vehicle id.
 */
import type { MapSummary } from '../../../src/features/home/api.ts'
import type { Diagnostics } from '../../../src/features/monitoring/diagnostics.ts'
import type { LiveInfo, LivePoint } from '../../../src/features/monitoring/vehicles.ts'
import { unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { everybody, whoMaySee } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { cardFor, cards, odometer, vehiclesOf } from '../fleet/index.ts'
import { litresPer100km, type Vehicle, vehiclesOnRecord } from '../fleet/vehicles.ts'
import { countOpenAlarms } from '../supervision/alarms.ts'
import { outingOfCar } from '../vehicle-use/outings.ts'
import { trips, visible } from '../vehicle-use/trips.ts'
import { carStatuses, olderTerminal, timeOf, whereabouts } from './movement.ts'
import { noise, onMap } from './province/geometry.ts'

/** Serves the current positions and states of the vehicles. */
export function serveLivePositions(platform: Platform) {
  const { postForm, post } = platform

  // Both editions of the map get the same summary.
  for (const path of ['/api/getMapDetailInfo', '/api/getMapDetailInfo4lease']) {
    post(path, everybody, ({ user }) => summary(platform, user))
  }

  post('/api/getMapCarsInfo', whoMaySee(vehiclesOnRecord, 'carid'), ({ user }, vehicle) =>
    liveInfo(platform, user, vehicle),
  )

  post('/api/getCarTrailNew', whoMaySee(vehiclesOnRecord, 'carid'), (_, vehicle): LivePoint[] => {
    const { carStatus, last } = whereabouts(platform, vehicle)
    if (!last) return []
    const about = { carno: vehicle.carNo, groupname: unitOf(platform, vehicle.orgId).orgName }
    // Becomes 1 for every state but offline, so a parked vehicle counts as connected.
    const term_statue = Number(carStatus !== carStatuses.offline)
    return [{ ...about, ...onMap(last.point), term_statue, time: timeOf(last), speed: last.speed }]
  })

  post('/api/queryDriverData', whoMaySee(vehiclesOnRecord, 'carId'), (_, vehicle): Diagnostics[] => {
    const { last } = whereabouts(platform, vehicle)
    // Combines values of the moment, which depend on the speed, with totals that depend on the
    // odometer.
    return last ? [{ ...engine(vehicle, last.speed), ...totals(vehicle, odometer(platform, vehicle)) }] : []
  })

  postForm('CarManage/QueryCarByCarID.aspx', whoMaySee(cards, 'CarID'), ({ user }, vehicle) => {
    const { carId, carNo, platecolor, platecolorStr, unitId } = cardFor(platform, user, vehicle)
    return { CarId: carId, CarNo: carNo, platecolor, platecolorName: platecolorStr, GROUPID: unitId }
  })
}

/**
 * Determines the state of every vehicle the user may see once, then counts the states, so that all
 * counters describe the same set.
 */
function summary(platform: Platform, user: User): MapSummary {
  const watched = vehiclesOf(platform, user)
  const states = watched.map((vehicle) => whereabouts(platform, vehicle).carStatus)
  // Wraps a count as an object with the count as its key: three vehicles give { 3: 3 }, none give
  // { 0: 0 }.
  const keyed = ({ length }: unknown[]) => ({ [length]: length })
  const count = (state: string) => keyed(states.filter((one) => one === state))
  return {
    alarmCount: countOpenAlarms(platform, user),
    installCount: keyed(states),
    onlineCount: count(carStatuses.moving),
    stoponlineCount: count(carStatuses.parked),
    offlineCount: count(carStatuses.offline),
    noinstallCount: count(carStatuses.noTerminal),
  }
}

/**
 * Combines the position of a vehicle with its current outing. The order is added only if the user
 * may see that trip, while the text in `carStu` shows to everyone who may see the vehicle that it
 * is out.
 */
function liveInfo(platform: Platform, user: User, vehicle: Vehicle): LiveInfo {
  const { carStatus, last } = whereabouts(platform, vehicle)
  // The defaults turn a missing position into empty texts.
  const { longitude = '', latitude = '' } = last ? onMap(last.point) : {}
  const isOnline = Number(carStatus === carStatuses.moving || carStatus === carStatuses.parked)
  const sent = outingOfCar(platform, vehicle.carId)
  // Putting the trip into an array lets find() apply the visibility test: a hidden trip becomes
  // undefined, and so does `orderinfo`.
  const trip = sent && [trips(platform).get(sent.bizid)].find(visible(platform, user))
  return {
    carinfo: {
      carno: vehicle.carNo,
      dept: unitOf(platform, vehicle.orgId).orgName,
      locationTime: last ? timeOf(last) : '',
      speed: last?.speed ?? 0,
      locationStatus: isOnline,
      acc: Number(carStatus === carStatuses.moving),
      adapt: vehicle.equipmentType === olderTerminal ? 1 : 2,
      onlineStatus: isOnline,
      carStu: sent ? '出车中' : '空闲中',
      LONGITUDE: longitude,
      LATITUDE: latitude,
    },
    orderinfo: trip && {
      bizid: trip.bizid,
      linkman: trip.contactsname,
      reportlocation: trip.startplace,
      reporttime: trip.preusetime?.slice(0, 16),
      destination: trip.toplace,
      returntime: trip.prereturntime?.slice(0, 16),
    },
  }
}

/**
 * toFixed() returns text, so the result is converted back to a number.
 */
const round = (value: number, digits = 0) => Number(value.toFixed(digits))

/** Derives engine data from the speed. Parked and electric vehicles have none. */
function engine(vehicle: Vehicle, speed: number): Diagnostics {
  // The voltage is higher while driving than while standing. With a noise of 0.4, a moving vehicle
  // shows 13.8 + 0.2 = 14 volts.
  const common = { speed, battery_voltage: round((speed ? 13.8 : 12.3) + noise(vehicle.carId) * 0.5, 1) }
  // Past this line the vehicle is moving and burns fuel. At a speed of 60, the values below become
  // 1760 for engine speed, 39 for load, 89 for coolant, 56 for `map`, 36 for intake temperature
  // and 13.2 for flow.
  if (!speed || !litresPer100km(vehicle)) return common
  return {
    ...common,
    engine_speed: 1100 + speed * 11,
    engine_load: round(18 + speed * 0.35),
    coolant_temp: round(86 + speed / 20),
    map: round(32 + speed * 0.4),
    intake_temp: round(42 - speed / 10),
    intake_flow: round(3 + speed * 0.17, 1),
  }
}

/**
 * The average speed of a vehicle varies around this value, in km/h.
 */
const usualSpeed = 52

/** Derives all totals from the mileage of the vehicle. */
function totals(vehicle: Vehicle, kilometres: number): Diagnostics {
  // Counts an event that happens about once in `every` kilometres, varied by vehicle and event.
  // With a noise of 0.4 the factor is 1, so 10000 km at 400 give 25 events.
  const once = (every: number) => round(kilometres / (every * (0.6 + noise(vehicle.carId, every))))
  // A noise of 0.5 gives exactly 52. The factor never gets near zero for noise from 0 to 1, so the
  // division for `drive_time` below is possible.
  const avgspeed = round(usualSpeed * (0.85 + noise(vehicle.carId) * 0.3), 1)
  // `drive_time` is in seconds: 104 km at 52 km/h give 7200. `avgoil` is in litres per kilometre,
  // so 8 litres per 100 km become 0.08.
  return {
    total_mileage: kilometres,
    total_oil: round((kilometres / 100) * litresPer100km(vehicle)),
    avgoil: round(litresPer100km(vehicle) / 100, 3),
    avgspeed,
    drive_time: round((kilometres / avgspeed) * 3600),
    behavior_00: once(400),
    behavior_01: once(300),
    behavior_02: once(900),
  }
}
