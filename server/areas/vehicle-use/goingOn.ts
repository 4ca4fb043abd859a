import dayjs from 'dayjs'
import type { Clock, Platform, Round } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { Chance } from '../../core/samples/chance.ts'
import { type User, users } from '../../core/users.ts'
import { type Vehicle, vehicles } from '../fleet/vehicles.ts'
import { carStatuses, whereabouts } from '../monitoring/movement.ts'
import { openOutings, outingOfCar } from './outings.ts'
import { writeRoutine } from './routine.ts'
import { comeBack, lastWeek, lateBy, type Plan, play, run, sampleFleets } from './seed.ts'
import { isLease, type Trip, trips, tripStatus } from './trips.ts'

interface Traffic {
  /** The cars of each fleet, with the staff who request them. */
  fleets: { cars: Vehicle[]; staff: User[] }[]
  isOwn: (trip: Trip) => boolean
  run: typeof run
  comeBack: typeof comeBack
}

/** Minutes by which new trips are backdated, so that the map shows their cars moving. */
const headStart = 20

export function keepTravelling(platform: Platform, clock: Clock, round: Round) {
  const fleets = sampleFleets(platform).map((one) => ({
    ...one,
    cars: vehicles(platform).by('orgId', one.orgId),
  }))
  keepDriving(platform, clock, round, { fleets, isOwn: (trip) => !isLease(trip), run, comeBack })
  const firstUnseen = dayjs(round.unseenSince).startOf('day').add(1, 'day')
  writeRoutine(platform, new Chance(firstUnseen.unix()), fleets, firstUnseen)
}

/** Simulates the trips since the previous call, so that each fleet has recent trips and a car on the road. */
export function keepDriving(
  platform: Platform,
  clock: Clock,
  { unseenSince, next }: Round,
  traffic: Traffic,
) {
  const now = dayjs(clock.time)
  const chance = new Chance(now.unix())
  const fleets = traffic.fleets.filter(({ cars }) => cars.some(isFit))
  const at = <Result>(time: dayjs.ConfigType, act: () => Result) => {
    clock.time = dayjs(time).toDate()
    const result = act()
    clock.time = now.toDate()
    return result
  }
  const sentOut = () => trips(platform).by('isapproval', tripStatus.dispatched)
  // True if the applicant can sign in or a user dispatched the cars. Then users have to enter the return.
  const waits = ({ userid, useConfirmTime }: Trip) => {
    const applicant = users(platform).find(userid)
    return !applicant || applicant.password || !useConfirmTime
  }
  const away = vehicles(platform)
    .rows.flatMap(({ carId }) => openOutings(platform, 'carid', carId))
    .filter(({ bizid, recalledon }) => {
      const trip = trips(platform).get(bizid)
      return (recalledon || waits(trip)) && now.isAfter(trip.prereturntime)
    })
  const start = (plans: Plan[]) =>
    play(clock, chance, plans, (plan) =>
      unlessRefused(platform, traffic.run(platform, chance, { ...plan, away })),
    )

  // Past trips first, then returns, then new departures: no car is sent while it is still out.
  start(
    fleets.flatMap(({ staff }) =>
      lastWeek(chance, now)
        .filter(({ departure }) => departure.isAfter(unseenSince))
        .map((plan) => ({ ...plan, applicant: chance.pick(staff), until: 'stars' as const })),
    ),
  )

  for (const trip of sentOut().filter(traffic.isOwn)) {
    const back = dayjs(trip.prereturntime).add(lateBy, 'minute')
    if (waits(trip) || now.diff(back, 'minute') < headStart) continue
    const applicant = users(platform).get(trip.userid)
    at(back, () => [...unlessRefused(platform, traffic.comeBack(platform, chance, applicant, trip.bizid))])
  }

  const moves = (car: Vehicle) => whereabouts(platform, car).carStatus === carStatuses.moving
  const isStill = (cars: Vehicle[]) => !cars.some(moves) || !at(next, () => cars.some(moves))
  // Keeps a quarter of the cars free for the people who try the app.
  const canSpare = (cars: Vehicle[]) =>
    cars.filter(({ carId }) => outingOfCar(platform, carId)).length <
    Math.floor(cars.filter(isFit).length * 0.75)
  // If the first car happens to be at a stop now, sends another one that departed more recently.
  const headStarts = [headStart, 12, 2].map((minutes) => Math.min(minutes, now.diff(unseenSince, 'minute')))
  for (const minutes of new Set(headStarts)) {
    const departure = now.subtract(minutes, 'minute').startOf('minute')
    start(
      fleets
        .filter(({ cars }) => isStill(cars) && canSpare(cars))
        .map(({ staff }) => ({
          applicant: chance.pick(staff),
          departure,
          hours: chance.between(7, 9),
          until: 'departure',
        })),
    )
  }
}

const isFit = ({ keyId, driverId }: Vehicle) => keyId && driverId

/** Ends the simulation of a trip at the first refused step: users may have changed its records. */
function* unlessRefused({ records }: WithTables, course: Generator<void>) {
  try {
    while (!records.whole(() => course.next()).done) yield
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}
