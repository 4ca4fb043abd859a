/*
 * Fills the platform with leases by taking them through the steps of real ones: application, two
 * approvals, dispatch, boarding, return, end and confirmation of the bill. `seedLeases` registers
 * the leasing companies, then plays a year of finished plans together with some that stop halfway,
 * while `keepLeasing` adds recent ones. The generator `run` carries out one plan and yields
 * between steps, so that many leases can advance side by side. It ends in `comeBack`, which can
 * also finish a lease that is already under way.
 */
import dayjs, { type Dayjs } from 'dayjs'
import { dictionary } from '../../core/dictionaries.ts'
import type { Clock, Platform, Round } from '../../core/platform.ts'
import { Chance } from '../../core/samples/chance.ts'
import { formatTime } from '../../core/time.ts'
import { type User, users } from '../../core/users.ts'
import { endProcess } from '../../core/workflow.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { keepDriving } from '../vehicle-use/goingOn.ts'
import {
  accountHolders,
  applicantsOf,
  approve,
  colleague,
  form,
  freeCars,
  inTurn,
  type Plan,
  play,
  returned,
  sampleStaff,
} from '../vehicle-use/seed.ts'
import * as steps from '../vehicle-use/steps.ts'
import {
  isLease,
  isServedBy,
  sentCars,
  sentCarsOf,
  type Trip,
  tripKind,
  trips,
} from '../vehicle-use/trips.ts'
import { confirm } from './bills.ts'
import { leasingCompanies, registrations } from './companies.ts'

const complaints = ['停车费与票据不符', '服务里程偏多', '司机迟到，费用应减免']

/** Simulates the leases of a year step by step, as `seedTrips` does with other trips. */
export function seedLeases(platform: Platform, clock: Clock) {
  const chance = new Chance(13)
  const today = dayjs(clock.time).startOf('day')
  // Three years back is well before the earliest lease, which departs 365 days ago.
  const createdon = formatTime(today.subtract(3, 'year').add(9, 'hour').toDate())
  for (const [index, { orgId }] of leasingCompanies(platform).entries())
    registrations(platform).add({
      orgId,
      code: `9136010${index + 1}MA35K${orgId}X`,
      sort: index + 1,
      createdon,
    })
  const plans = [...yearOfLeases(platform, chance, today), ...waitingLeases(platform, chance, today)]
  play(clock, chance, plans, (plan) => run(platform, chance, plan))
}

/** Adds recent leases for the first company, the only leasing company with an account. */
export function keepLeasing(platform: Platform, clock: Clock, round: Round) {
  // The first company's cars form a single fleet, shared by the sample staff of all groups. `run`
  // and `comeBack` are passed in so that the common driving code can start leases as well as
  // finish them.
  const cars = vehicles(platform).by('orgId', leasingCompanies(platform)[0].orgId)
  const fleets = [{ cars, staff: sampleStaff(platform).flat() }]
  keepDriving(platform, clock, round, { fleets, isOwn: isLease, run, comeBack })
}

function yearOfLeases(platform: Platform, chance: Chance, today: Dayjs): Plan[] {
  const [known, everybody] = [accountHolders(platform), applicantsOf(platform)]
  // Covers the days from 365 to 4 days ago. A lease of 34 hours that leaves at 11:00 on the last
  // of them is back at 21:00 three days ago, so no planned lease reaches into today.
  const days = Array.from({ length: 362 }, (_, index) => today.add(index - 365, 'day'))
  // Leases are rare on Saturdays and Sundays. Departures lie between 15 * 30 minutes, 07:30, and
  // 22 * 30 minutes, 11:00. About 3% are turned down at the first approval, and 4% of the others
  // are cancelled for want of cars.
  return days
    .filter((day) => chance.happens([0, 6].includes(day.day()) ? 0.1 : 0.75))
    .map((day) => ({
      applicant: chance.pick(chance.happens(0.25) ? known : everybody),
      departure: day.add(chance.between(15, 22) * 30, 'minute'),
      hours: chance.happens(0.2) ? chance.between(28, 34) : chance.between(3, 9),
      notice: 5,
      fails: chance.happens(0.03) ? 'first' : chance.happens(0.04) ? 'cars' : undefined,
    }))
}

/** Plans leases that wait at each step, so that every list of tasks has entries on any day. */
function waitingLeases(platform: Platform, chance: Chance, today: Dayjs): Plan[] {
  // Day 0 is today, so `at(-1, 8)` is 08:00 yesterday.
  const at = (days: number, hour: number) => today.add(days, 'day').add(hour, 'hour')
  // Applicants without a password fill the task lists of approvers; the plans of `own` give an
  // account holder applications to follow.
  const others = applicantsOf(platform).filter(({ password }) => !password)
  const [own] = accountHolders(platform)
  // `until` names the step at which a plan stops. The 58 hours from 08:00 yesterday last until
  // 18:00 tomorrow, so that lease stays under way all day. The last one was due back two days ago
  // and still waits to be ended.
  const waiting: Plan[] = [
    { applicant: chance.pick(others), until: 'filed', departure: at(3, 9), hours: 8 },
    { applicant: chance.pick(others), until: 'first', departure: at(2, 9), hours: 6, fails: 'first' },
    { applicant: chance.pick(others), until: 'second', departure: at(2, 8), hours: 9 },
    { applicant: own, until: 'second', departure: at(2, 9), hours: 7 },
    { applicant: own, until: 'cars', departure: at(1, 8), hours: 9 },
    { applicant: own, until: 'departure', departure: at(-1, 8), hours: 58 },
    { applicant: own, until: 'end', departure: at(-2, 9), hours: 8 },
  ]
  return waiting.map((plan) => ({ ...plan, notice: 7 }))
}

/**
 * Each yield closes a step, and the steps are counted in the same way as for other trips. Removing
 * or adding one would shift everything after it to the wrong step.
 */
function* run(platform: Platform, chance: Chance, plan: Plan): Generator<void> {
  const { applicant, fails, until } = plan
  // Companies that an administrator has added have no cars.
  const companies = leasingCompanies(platform).filter(
    ({ orgId }) => vehicles(platform).by('orgId', orgId).length,
  )
  // Leases that wait for a user belong to the first company, which has an account.
  const { orgId } = until ? companies[0] : chance.pick(companies)
  const held = inTurn(chance, vehicles(platform).by('orgId', orgId))
  // The requested type is that of the first car with a driver, so a company with cars needs at
  // least one driver. This also means that `fitting` is never empty.
  const { tCarModelId: type } = held.find(({ driverId }) => driverId)!
  const fitting = held.filter(({ tCarModelId }) => tCarModelId === type)

  // The values after the spread replace those of the common form. `carmodel` joins type and
  // number: "3,2" asks for two cars of type 3, which happens only if the company has more than one
  // of them.
  const request = {
    ...form(platform, chance, plan, held),
    usereason: chance.pick(dictionary('leaseReasons')).dicValue,
    useTime: plan.hours,
    carmodel: `${type},${fitting.length > 1 && chance.happens(0.2) ? 2 : 1}`,
    assignTeam: orgId,
  }
  const { bizid, processInstanceId } = steps.submitTrip(platform, applicant, request, tripKind.lease)
  yield
  approve(platform, bizid, processInstanceId, fails === 'first' ? '退回' : '同意')
  yield
  // A rejected application goes back to the applicant, who gives it up here.
  if (fails === 'first') return endProcess(platform, processInstanceId, applicant, '不再申请')
  approve(platform, bizid, processInstanceId, '同意')
  yield
  // Skips the step in which other trips get a fleet.
  yield
  const dispatcher = dispatcherOf(platform, applicant, trips(platform).get(bizid))
  // Cars of the requested type come first, the company's others serve as a reserve. The set
  // removes the fitting cars that `held` would repeat.
  const cars = freeCars(platform, [...new Set([...fitting, ...held])], bizid, plan)
  // Plans that fail at the first approval have already returned, so what fails here lacks cars. A
  // lease is also cancelled if none of the company's cars is free.
  if (fails || !cars.length) return void steps.cancel(platform, dispatcher, bizid, '行程取消')
  steps.dispatch(platform, dispatcher, bizid, cars)
  yield
  steps.board(platform, applicant, bizid)
  yield
  yield* comeBack(platform, chance, applicant, bizid)
}

/** Returns a user of the leasing company if it sends its own cars, else the unit's dispatcher. */
function dispatcherOf(platform: Platform, applicant: User, trip: Trip) {
  const own = colleague(platform, applicant, '车辆调度员')
  return isServedBy(platform, own, trip) ? own : users(platform).by('unitId', trip.assignTeam)[0]
}

/**
 * Reads dispatcher, cars and hours from the records instead of taking them from `run`, because
 * `keepDriving` receives this generator separately.
 */
function* comeBack(platform: Platform, chance: Chance, applicant: User, bizid: string): Generator<void> {
  const dispatcher = dispatcherOf(platform, applicant, trips(platform).get(bizid))
  const sent = sentCarsOf(platform, bizid)
  const hours = Number(trips(platform).get(bizid).useTime)
  // 30 hours include a night, so hotel and meals are charged; 6 hours give a meal of 40, and 5
  // hours or less give none.
  const board = hours > 24 ? { hotelcharge: 180, mealcharge: 100 } : { mealcharge: hours > 5 ? 40 : 0 }
  // Skips cars that are already back, so that their return is not recorded twice.
  for (const record of sent.filter(({ returndate }) => !returndate))
    steps.bringBack(platform, dispatcher, { ...returned(platform, chance, record), ...board })
  yield
  steps.endTrip(platform, applicant, bizid)
  yield
  for (const { carSendId } of sent) {
    // Disputed bills get one or two stars and a complaint, agreed ones three to five, with five in
    // half of the cases. About 8% are disputed.
    const disputed = { flag: '1', score: chance.between(1, 2), confirmMark: chance.pick(complaints) }
    const agreed = { flag: '0', score: chance.pick([3, 4, 4, 5, 5, 5]) }
    confirm(platform, applicant, sentCars(platform).get(carSendId), {
      ...(chance.happens(0.08) ? disputed : agreed),
    })
  }
}
