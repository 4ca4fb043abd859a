/*
 * Fills the platform with about a year of trips by playing them through the functions of `life`
 * instead of writing finished rows. Each trip becomes a paused generator from `run` and a list of
 * times from `timesOf`. The times of all trips are merged into one sorted list, and each event
 * sets the shared clock and moves its trip on by one step. Trips therefore compete for cars and
 * drivers in the order of time. One `Chance` serves all random choices, so adding or moving a draw
 * changes the data that follows.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { dictionary, useReasons } from '../dictionaries.ts'
import { mileage } from '../fleet.ts'
import { samplePaper } from '../files.ts'
import { organisations, orgTypes } from '../organisation.ts'
import type { Platform } from '../platform.ts'
import { dispatchesOf, kind, tripOfCar, tripOfDriver } from '../requests.ts'
import type { Role } from '../roles.ts'
import { written } from '../time.ts'
import * as life from '../useLife.ts'
import { hasRole, type User, users } from '../users.ts'
import { contacts } from '../vehicleUse.ts'
import { vehicles } from '../vehicles.ts'
import { complete, openTask } from '../workflow.ts'
import { Chance } from './chance.ts'
import { people } from './people.ts'

const places = [
  '昌北国际机场',
  '南昌西站',
  '省行政中心',
  '滨江宾馆',
  '九江市政府',
  '赣州市章贡区政务中心',
  '吉安市井冈山干部学院',
  '上饶市信州区人民医院',
  '省档案馆',
  '红谷滩会展中心',
]

/** The steps of a trip, in the order of their times. */
const steps = [
  'filed',
  'firstApproval',
  'secondApproval',
  'fleet',
  'cars',
  'departure',
  'back',
  'end',
  'stars',
] as const
type Step = (typeof steps)[number]

interface Trip {
  applicant: User
  departure: Dayjs
  hours: number
  /** The last step that has happened, for trips that wait for somebody. */
  until?: Step
  other?: boolean
}

/** Plays a year of trips with the rules of the platform, each step at its time. */
export function seedTrips(platform: Platform, clock: { time: Date }) {
  const chance = new Chance(3)
  const now = dayjs(clock.time)
  const trips = [...yearOfTrips(platform, chance, now), ...waitingTrips(platform, now)]
  // Calling `run` here executes nothing of its body yet; the request is filed with the first
  // `next()`, when the clock is right.
  const events = trips.flatMap((trip) => {
    const course = run(platform, chance, trip)
    // Without `until`, the end of the slice is undefined and all nine times stay. With `fleet`, at
    // index 3, the first four stay and the trip stops there.
    const happened = timesOf(chance, trip).slice(0, trip.until && steps.indexOf(trip.until) + 1)
    return happened.map((time) => ({ time, course }))
  })
  events.sort((one, other) => one.time - other.time)
  for (const { time, course } of events) {
    // The list is sorted, so everything after this event lies in the future too; trips under way
    // stay in the state they have reached.
    if (time > now.valueOf()) break
    clock.time = new Date(time)
    // A refused or cancelled trip has times left over; `next()` on its finished generator does
    // nothing.
    course.next()
  }
  clock.time = now.toDate()
  seedContacts(platform, chance)
}

const applicantsOf = (platform: Platform) => users(platform).rows.filter((user) => hasRole(user, '用车人'))
const accountHolders = (platform: Platform) => applicantsOf(platform).filter(({ password }) => password)

function yearOfTrips(platform: Platform, chance: Chance, now: Dayjs): Trip[] {
  const everybody = applicantsOf(platform)
  const known = accountHolders(platform)
  // The indexes 0 to 366 give the days from 365 days ago to tomorrow. Saturdays and Sundays get
  // one trip, other days four. Departures lie 16 to 30 half hours after midnight, which is 08:00
  // to 15:00.
  return Array.from({ length: 367 }, (_, index) => now.startOf('day').add(index - 365, 'day')).flatMap(
    (day) =>
      Array.from({ length: [0, 6].includes(day.day()) ? 1 : 4 }, () => ({
        applicant: chance.pick(chance.happens(0.2) ? known : everybody),
        departure: day.add(chance.between(16, 30) * 30, 'minute'),
        hours: chance.happens(0.1) ? chance.between(26, 56) : chance.between(2, 9),
        other: chance.happens(0.08),
      })),
  )
}

/** So that every step has something to do, whatever day it is. */
function waitingTrips(platform: Platform, now: Dayjs): Trip[] {
  const at = (days: number, hour: number) => now.startOf('day').add(days, 'day').add(hour, 'hour')
  // Steps and departures must fit together, so that the last wanted step is already past. A trip
  // for tomorrow was filed yesterday by 15:00 and had its decisions by 18:00. The one of 60 hours
  // that left yesterday is still out.
  const waiting: [until: Step, departure: Dayjs, hours: number, other?: boolean][] = [
    ['filed', at(1, 9), 3],
    ['filed', at(1, 14), 4, true],
    ['firstApproval', at(1, 8), 9],
    ['secondApproval', at(1, 10), 5],
    ['fleet', at(1, 9), 8],
    ['departure', at(-1, 9), 60],
    ['back', at(-1, 9), 5],
  ]
  return accountHolders(platform).flatMap((applicant) =>
    waiting.map(([until, departure, hours, other]) => ({ applicant, departure, hours, until, other })),
  )
}

/**
 * Gives one time for each entry of `steps`, in the same order; `seedTrips` cuts the list by index,
 * so both must keep the same length.
 */
function timesOf(chance: Chance, { departure, hours }: Trip) {
  const hour = 3_600_000
  const filed = departure.startOf('day').subtract(2, 'day').valueOf() + chance.between(18, 30) * (hour / 2)
  // The four gaps are drawn independently and need sorting: the first step can take 45 minutes
  // while the second, at 2 × 15, comes after 30.
  const decisions = [1, 2, 3, 4].map((step) => filed + step * chance.between(15, 45) * 60_000)
  const left = departure.valueOf()
  const back = left + (hours + 0.5) * hour
  return [filed, ...decisions.sort((one, other) => one - other), left, back, back + hour / 4, back + 3 * hour]
}

/** The course of one trip; it stands still after each step until the next one's time. */
function* run(platform: Platform, chance: Chance, trip: Trip): Generator<void> {
  const { applicant, until } = trip
  // Takes the first user with the role in the applicant's unit; the unit must have one, as the
  // result isn't checked.
  const staff = (role: Role) =>
    users(platform)
      .by('unitId', applicant.unitId)
      .find((user) => hasRole(user, role))!
  const { bizid, processInstanceId } = life.file(
    platform,
    applicant,
    form(platform, chance, trip),
    kindOf(trip),
  )
  yield
  for (const isFirst of [true, false]) {
    // Trips with `until` are exempt from chance refusals, and from chance cancellations below,
    // because they have to reach their step.
    const isRefused = isFirst && !until && chance.happens(0.04)
    approve(platform, bizid, processInstanceId, isRefused ? '退回' : '同意')
    if (isRefused) return
    yield
  }
  const fleet = organisations(platform)
    .by('parentId', applicant.unitId)
    .find(({ orgType }) => orgType === orgTypes.fleet)!
  life.assignFleet(platform, staff('车队管理员'), { bizid, fleetid: fleet.orgId })
  yield
  const dispatcher = staff('车辆调度员')
  // Looked up only now, when the clock stands at the dispatch, so cars that earlier events have
  // taken are left out. Without a free car the trip is cancelled, since `life.dispatch` refuses an
  // empty list.
  const cars = freeCars(platform, fleet.orgId, bizid)
  if (!cars.length || (!until && chance.happens(0.03))) {
    life.cancel(platform, dispatcher, bizid, '终止：行程取消')
    return
  }
  life.dispatch(platform, dispatcher, bizid, cars)
  yield
  life.board(platform, applicant, bizid)
  yield
  // Records that got no car are left out, because `life.bringBack` refuses them. The list is kept
  // for the stars at the end.
  const sent = dispatchesOf(platform, bizid).filter(({ carid }) => carid)
  for (const { carSendId, carid, startusetime } of sent) {
    const returndate = platform.time()
    // `life.bringBack` wants start, end of use and return in strict order. The shortest trip
    // returns 2.5 hours after boarding, so 20 minutes before the return is still after the start.
    const endusetime = written(new Date(platform.now().valueOf() - 20 * 60_000))
    const metres = mileage(vehicles(platform).get(carid).keyId, startusetime!, returndate)
    life.bringBack(platform, dispatcher, {
      carSendId,
      endusetime,
      returndate,
      ...costs(chance, metres / 1000),
    })
  }
  yield
  life.endTrip(platform, applicant, bizid)
  yield
  const stars = sent.map(({ carSendId }) => [carSendId, chance.between(3, 5)])
  life.rate(platform, applicant, stars as [string, number][])
}

const kindOf = ({ other }: Trip) => (other ? kind.other : kind.normal)

function form(platform: Platform, chance: Chance, { applicant, departure, hours, other }: Trip) {
  const { name, mobile, menuType } = applicant
  // Both ends come from the same list and can be equal; the destination is then replaced by a
  // place outside the list.
  const [startplace, toplace] = [chance.pick(places), chance.pick(places)]
  const trip = {
    contactsname: name,
    contactsmobile: mobile,
    usermobile: mobile,
    preusetime: written(departure.toDate()),
    prereturntime: written(departure.add(hours, 'hour').toDate()),
    startplace,
    toplace: toplace === startplace ? '省政府大院' : toplace,
    applymark: '',
  }
  if (other) {
    const car = chance.pick(vehicles(platform).rows)
    return { ...trip, usereason: chance.pick(['12', '13', '14', '17']), carNo: car.carNo }
  }
  return {
    ...trip,
    usereason: chance.pick(dictionary(useReasons)).dicDisplay,
    usernum: chance.between(1, 6),
    useTime: hours.toFixed(1),
    annexUrl: chance.happens(0.1) ? samplePaper : '',
    annexName: '',
    ...(menuType === '1' && { carmodel: chance.pick(['1,1', '1,1', '3,1', '1,1;3,1', '1,2']) }),
  }
}

function approve(platform: Platform, bizid: string, processInstanceId: string, line: string) {
  // The process must have an open task with a handler. The task is completed before `life.decide`,
  // which reads the outcome from the workflow.
  const { taskId, handlers } = openTask(platform, processInstanceId)!
  const approver = users(platform).get(handlers[0])
  complete(platform, approver, { taskId, lineKey: line, comment: line === '退回' ? '请补充出行事由' : line })
  life.decide(platform, approver, { bizid, taskId })
}

/** As many cars as were asked for, each with its own driver. */
function freeCars(platform: Platform, fleetId: string, bizid: string) {
  // Pairs free cars with the prepared records by index. Two records and three free cars give two
  // assignments; with one free car, the second record stays without a car. Without records, one
  // car goes out with an empty `first`.
  const prepared = dispatchesOf(platform, bizid).map(({ carSendId }) => carSendId)
  return vehicles(platform)
    .by('orgId', fleetId)
    .filter(
      ({ carId, driverId }) => driverId && !tripOfCar(platform, carId) && !tripOfDriver(platform, driverId),
    )
    .slice(0, prepared.length || 1)
    .map(({ carId, driverId }, index) => ({ first: prepared[index] ?? '', carid: carId, driverId }))
}

/**
 * Tolls start above 60 kilometres: 100 kilometres cost 45, while 60 cost nothing.
 */
const costs = (chance: Chance, kilometres: number) => ({
  totalmileage: kilometres.toFixed(1),
  etccharge: kilometres > 60 ? Math.round(kilometres * 0.45) : 0,
  parkingcharge: chance.pick([0, 0, 5, 10, 15, 20]),
  oilcharge: chance.happens(0.3) ? chance.between(150, 420) : 0,
  othercharge: chance.happens(0.05) ? chance.between(10, 80) : 0,
})

function seedContacts(platform: Platform, chance: Chance) {
  const person = people(chance)
  for (const { userId } of accountHolders(platform)) {
    // Numbers 0 and 3 are divisible by 3 and get no places, so each user has two contacts without
    // an address and four with.
    for (let number = 0; number < 6; number++) {
      const { name, mobile } = person()
      contacts(platform).add({
        contactId: String(contacts(platform).size + 1),
        userId,
        contactName: name,
        contactMobile: mobile,
        startPlace: number % 3 ? chance.pick(places) : '',
        endPlace: number % 3 ? chance.pick(places) : '',
      })
    }
  }
}
