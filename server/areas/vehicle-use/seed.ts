import dayjs, { type Dayjs } from 'dayjs'
import { dictionary } from '../../core/dictionaries.ts'
import { samplePaper } from '../../core/files.ts'
import { organisation, organisations, orgTypes } from '../../core/organisation.ts'
import type { Clock, Platform } from '../../core/platform.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Role } from '../../core/roles.ts'
import { Chance } from '../../core/samples/chance.ts'
import { people } from '../../core/samples/people.ts'
import { formatTime } from '../../core/time.ts'
import { hasRole, type User, users } from '../../core/users.ts'
import { complete, currentTask, endProcess } from '../../core/workflow.ts'
import { type Vehicle, vehicles, whyBlocked } from '../fleet/vehicles.ts'
import { instant, mileage, yardOf } from '../monitoring/movement.ts'
import { contacts } from './contacts.ts'
import { hoursOf, outingOfCar, outingOfDriver } from './outings.ts'
import { type Fleet, writeRoutine } from './routine.ts'
import { destination, feesOf } from './sampleWays.ts'
import * as steps from './steps.ts'
import { type SentCar, sentCarsOf, tripKind, trips } from './trips.ts'

const usualPlaces = ['昌北国际机场', '南昌西站', '省行政中心', '滨江宾馆', '省档案馆', '红谷滩会展中心']

/** Minutes after its planned end at which a sample trip's car is back. */
export const lateBy = 30

/** The steps of a trip, in order. */
type Step = 'filed' | 'first' | 'second' | 'fleet' | 'cars' | 'departure' | 'back' | 'end' | 'stars'

export interface Plan {
  applicant: User
  departure: Dayjs
  hours: number
  /** Days between filing and departure; 2 by default. */
  notice?: number
  isErrand?: boolean
  /** Step at which an approver returns the trip or the dispatcher cancels it. */
  fails?: 'first' | 'cars'
  /** Last step to simulate. The trip then waits for a user. */
  until?: Step
  /** Overdue cars and drivers, which can't be sent. They would look free while the clock is set back. */
  away?: SentCar[]
}

/** Simulates each step of about one trip a day since the start of last year. `writeRoutine` adds the rest. */
export function seedTrips(platform: Platform, clock: Clock) {
  const chance = new Chance(3)
  const now = dayjs(clock.time)
  // Starts with last year, because the analysis compares this year with the same days of last year.
  const [earlier, newYear] = [new Chance(30), now.subtract(1, 'year').startOf('year')]
  const before = dailyTrips(platform, earlier, newYear, now.diff(newYear, 'day') - 365)
  play(clock, earlier, before, (plan) => run(platform, earlier, plan))
  const plans = [
    ...dailyTrips(platform, chance, now.subtract(365, 'day'), 367),
    ...recentTrips(platform, chance, now),
    ...waitingTrips(platform, now),
  ]
  play(clock, chance, plans, (plan) => run(platform, chance, plan))
  seedContacts(platform, chance)
  writeRoutine(platform, new Chance(31), sampleFleets(platform), newYear)
}

/** Simulates the steps of all trips in order of their times, up to the present. */
export function play(clock: Clock, chance: Chance, plans: Plan[], courseOf: (plan: Plan) => Generator<void>) {
  const now = clock.time
  const events = plans.flatMap((plan) => {
    const course = courseOf(plan)
    const times = Object.entries(timesOf(chance, plan))
    const last = times.findIndex(([step]) => step === plan.until)
    return times.slice(0, last < 0 ? undefined : last + 1).map(([, time]) => ({ time, course }))
  })
  events.sort((one, other) => one.time - other.time)
  for (const { time, course } of events) {
    if (time > now.valueOf()) break
    clock.time = new Date(time)
    course.next()
  }
  clock.time = now
}

export const applicantsOf = (platform: Platform) =>
  users(platform).rows.filter((user) => hasRole(user, '用车人'))
export const accountHolders = (platform: Platform) =>
  applicantsOf(platform).filter(({ password }) => password)

function dailyTrips(platform: Platform, chance: Chance, first: Dayjs, length: number): Plan[] {
  const everybody = applicantsOf(platform)
  const known = accountHolders(platform)
  const days = Array.from({ length }, (_, index) => first.startOf('day').add(index, 'day'))
  const plan = (day: Dayjs): Plan => ({
    applicant: chance.pick(chance.happens(0.6) ? known : everybody),
    departure: day.add(chance.between(16, 30) * 30, 'minute'),
    hours: chance.happens(0.1) ? chance.between(26, 56) : chance.between(2, 9),
    isErrand: chance.happens(0.08),
    fails: chance.happens(0.04) ? 'first' : chance.happens(0.03) ? 'cars' : undefined,
  })
  return days.filter((day) => ![0, 6].includes(day.day()) || chance.happens(0.3)).map(plan)
}

/** Applicants without a login, grouped by unit. */
export function sampleStaff(platform: Platform) {
  const others = applicantsOf(platform).filter(({ password }) => !password)
  const units = new Set(others.map(({ unitId }) => unitId))
  return [...units].map((unit) => others.filter(({ unitId }) => unitId === unit))
}

export const sampleFleets = (platform: Platform) =>
  sampleStaff(platform).flatMap((staff): Fleet[] => {
    const parts = organisations(platform).by('parentId', staff[0].unitId)
    const fleet = parts.find(({ orgType }) => orgType === orgTypes.fleet)
    return fleet ? [{ staff, orgId: fleet.orgId }] : []
  })

/** Returns departures and durations for the trips of one unit. */
export const lastWeek = (chance: Chance, now: Dayjs) =>
  [2, 3, 4, 5, 6]
    .map((before) => now.startOf('day').subtract(before, 'day'))
    .filter((day) => chance.happens([0, 6].includes(day.day()) ? 0.1 : 0.6))
    .map((day) => ({
      departure: day.add(chance.between(16, 22) * 30, 'minute'),
      hours: chance.between(3, 9),
    }))

/** Gives each unit trips in the last week and a car on the road, so that the map has something to show. */
function recentTrips(platform: Platform, chance: Chance, now: Dayjs): Plan[] {
  const setOut = now.startOf('hour').add(now.minute() < 30 ? 0 : 30, 'minute')
  return sampleStaff(platform).flatMap((staff) => {
    const past = lastWeek(chance, now)
    const underWay = {
      departure: setOut.subtract(chance.between(1, 6) * 10, 'minute'),
      hours: chance.between(26, 34),
    }
    return [...past, underWay].map((plan) => ({ ...plan, applicant: chance.pick(staff) }))
  })
}

/** Adds trips that wait at each step, so that every list of tasks has entries on any day. */
function waitingTrips(platform: Platform, now: Dayjs): Plan[] {
  const at = (days: number, hour: number) => now.startOf('day').add(days, 'day').add(hour, 'hour')
  const waiting: Omit<Plan, 'applicant'>[] = [
    { until: 'filed', departure: at(1, 9), hours: 3 },
    { until: 'filed', departure: at(1, 14), hours: 4, isErrand: true },
    { until: 'first', departure: at(1, 15), hours: 2, isErrand: true, fails: 'first' },
    { until: 'first', departure: at(1, 8), hours: 9 },
    { until: 'second', departure: at(1, 10), hours: 5 },
    { until: 'fleet', departure: at(1, 9), hours: 8 },
    { until: 'cars', departure: at(1, 13), hours: 4 },
    { until: 'departure', departure: at(-1, 9), hours: 60 },
    { until: 'back', departure: at(-1, 9), hours: 5 },
  ]
  return accountHolders(platform).flatMap((applicant) => waiting.map((plan) => ({ ...plan, applicant })))
}

function timesOf(chance: Chance, { departure, hours, notice = 2 }: Plan): Record<Step, number> {
  const minute = 60_000
  const filed =
    departure.startOf('day').subtract(notice, 'day').valueOf() + chance.between(18, 30) * 30 * minute
  const first = filed + chance.between(15, 90) * minute
  const second = first + chance.between(15, 90) * minute
  const fleet = second + chance.between(10, 45) * minute
  const cars = fleet + chance.between(10, 45) * minute
  const back = departure.valueOf() + (hours * 60 + lateBy) * minute
  const end = back + 10 * minute
  return {
    filed,
    first,
    second,
    fleet,
    cars,
    departure: departure.valueOf(),
    back,
    end,
    stars: end + 120 * minute,
  }
}

/** Finds a user with this role in the applicant's unit. Throws if an administrator has removed the role. */
export function colleague(platform: Platform, { unitId }: User, role: Role) {
  const staff = users(platform).by('unitId', unitId)
  const holder = staff.find((user) => hasRole(user, role))
  if (!holder) throw new Refusal(`单位没有${role}`)
  return holder
}

/** Simulates one trip. Yields after each step, so that `play` can set the clock to the time of the next. */
export function* run(platform: Platform, chance: Chance, plan: Plan): Generator<void> {
  const { applicant, fails } = plan
  const manager = colleague(platform, applicant, '车队管理员')
  const dispatcher = colleague(platform, applicant, '车辆调度员')
  const own = vehicles(platform).by('orgId', manager.orgId)

  const carUseModel = plan.isErrand ? tripKind.other : tripKind.normal
  const { bizid, processInstanceId } = steps.submitTrip(
    platform,
    applicant,
    form(platform, chance, plan, own),
    carUseModel,
  )
  yield
  approve(platform, bizid, processInstanceId, fails === 'first' ? '退回' : '同意')
  yield
  if (fails === 'first') return endProcess(platform, processInstanceId, applicant, '不再申请')
  approve(platform, bizid, processInstanceId, '同意')
  yield
  steps.assignFleet(platform, manager, { bizid, fleetid: manager.orgId })
  yield
  const cars = freeCars(platform, inTurn(chance, own), bizid, plan)
  if (fails || !cars.length) return void steps.cancel(platform, dispatcher, bizid, '终止：行程取消')
  steps.dispatch(platform, dispatcher, bizid, cars)
  yield
  steps.board(platform, applicant, bizid)
  yield
  yield* comeBack(platform, chance, applicant, bizid)
}

/** Simulates the steps from the return to the rating. */
export function* comeBack(
  platform: Platform,
  chance: Chance,
  applicant: User,
  bizid: string,
): Generator<void> {
  const dispatcher = colleague(platform, applicant, '车辆调度员')
  const sent = sentCarsOf(platform, bizid).filter(({ carid }) => carid)
  for (const record of sent.filter(({ returndate }) => !returndate))
    steps.bringBack(platform, dispatcher, returned(platform, chance, record))
  yield
  steps.endTrip(platform, applicant, bizid)
  yield
  const stars = sent.map(({ carSendId }): [string, number] => [carSendId, chance.between(3, 5)])
  steps.rate(platform, applicant, stars)
}

export function form(
  platform: Platform,
  chance: Chance,
  { applicant, departure, hours, isErrand }: Plan,
  own: Vehicle[],
) {
  const { name, mobile, menuType } = applicant
  const plan = {
    contactsname: name,
    contactsmobile: mobile,
    usermobile: mobile,
    preusetime: formatTime(departure.toDate()),
    prereturntime: formatTime(departure.add(hours, 'hour').toDate()),
    startplace: organisation(platform, applicant.unitId).orgName,
    ...destination(chance, yardOf(platform, own[0]), hours),
    applymark: '',
  }
  if (isErrand)
    return { ...plan, usereason: chance.pick(['12', '13', '14', '17']), carNo: chance.pick(own).carNo }
  const hasLetter = chance.happens(0.1)
  return {
    ...plan,
    usereason: chance.pick(dictionary('useReasons')).dicDisplay,
    usernum: chance.between(1, 4),
    useTime: hours.toFixed(1),
    annexUrl: hasLetter ? samplePaper : '',
    annexName: hasLetter ? '会议通知.png' : '',
    ...(menuType === '1' && { carmodel: chance.pick(['1,1', '1,1', '3,1', '1,1;3,1', '1,2']) }),
  }
}

export function approve(platform: Platform, bizid: string, processInstanceId: string, line: string) {
  const { taskId, handlers } = currentTask(platform, processInstanceId)!
  const approver = users(platform).get(handlers[0])
  complete(platform, approver, { taskId, lineKey: line, comment: line === '退回' ? '请补充出行事由' : line })
  steps.decide(platform, approver, { bizid, taskId })
}

/** Rotates the list of a fleet's cars, so that each gets trips. Cars without a terminal come last. */
export function inTurn(chance: Chance, own: Vehicle[]) {
  const first = chance.between(0, own.length - 1)
  return [...own.slice(first), ...own.slice(0, first)].sort(
    (one, other) => Number(!one.keyId) - Number(!other.keyId),
  )
}

/** Picks as many free cars as the trip requests, each with its own driver. */
export function freeCars(platform: Platform, own: Vehicle[], bizid: string, { away = [] }: Plan) {
  const prepared = sentCarsOf(platform, bizid).map(({ carSendId }) => carSendId)
  const hours = hoursOf(trips(platform).get(bizid))
  const shifted = (time: string, minutes: number) => formatTime(dayjs(time).add(minutes, 'minute').toDate())
  const needed = { from: shifted(hours.from, -lateBy), to: shifted(hours.to, lateBy) }
  const isFree = ({ carId, driverId }: Vehicle) =>
    driverId &&
    !outingOfCar(platform, carId, needed) &&
    !outingOfDriver(platform, driverId, needed) &&
    !away.some((sent) => sent.carid === carId || sent.driverId === driverId)
  return own
    .filter(
      (vehicle) => vehicle.initalldate < hours.from && isFree(vehicle) && !whyBlocked(platform, vehicle),
    )
    .slice(0, prepared.length)
    .map(({ carId, driverId }, index) => ({ first: prepared[index], carid: carId, driverId }))
}

/** Builds the request body for the return of a car. */
export function returned(platform: Platform, chance: Chance, { carSendId, carid, startusetime }: SentCar) {
  const returndate = platform.time()
  const vehicle = vehicles(platform).get(carid)
  const kilometres = mileage(platform, vehicle, instant(startusetime), instant(returndate)) / 1000
  return {
    carSendId,
    returndate,
    endusetime: formatTime(new Date(platform.now().valueOf() - 20 * 60_000)),
    ...feesOf(chance, vehicle, kilometres),
  }
}

function seedContacts(platform: Platform, chance: Chance) {
  const person = people(chance, 3)
  for (const { userId } of accountHolders(platform)) {
    for (let number = 0; number < 6; number++) {
      const { name, mobile } = person()
      contacts(platform).add({
        contactId: String(contacts(platform).size + 1),
        userId,
        contactName: name,
        contactMobile: mobile,
        startPlace: number % 3 ? chance.pick(usualPlaces) : '',
        endPlace: number % 3 ? chance.pick(usualPlaces) : '',
      })
    }
  }
}
