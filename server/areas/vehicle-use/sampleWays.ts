/*
 * Chooses where a trip goes and what it costs. `destination` picks at random among the places
 * whose travel time fits the length of the trip, while `feesOf` derives mileage, tolls and fuel
 * from the kilometres and draws parking and other charges by chance.
 */
import type { Chance } from '../../core/samples/chance.ts'
import { litresPer100km, type Vehicle, yuanPerLitre } from '../fleet/vehicles.ts'
import { hoursBetween } from '../monitoring/movement.ts'
import { places } from '../monitoring/province/places.ts'
import type { Spot, Town } from '../monitoring/province/towns.ts'

const journeys = new Map<Town, Map<Town, number>>()

function hoursFrom(home: Town, town: Town) {
  const known = journeys.get(home) ?? new Map<Town, number>()
  const middle = (town: Town) => ({ town, column: 0, row: 0 })
  if (!known.has(town)) journeys.set(home, known.set(town, hoursBetween(middle(home), middle(town))))
  return known.get(town)!
}

/** Picks a destination that suits a trip of so many hours and leaves time for a stay. */
export function destination(chance: Chance, { town: home }: Spot, hours: number) {
  const [least, most] = hours > 24 ? [1.5, 7] : hours > 5 ? [0.3, hours / 2 - 1.8] : [0, hours / 2 - 1.2]
  const fitting = places.filter(({ town }) => {
    const away = hoursFrom(home, town)
    // For short trips the upper limit can fall below zero: 2 hours give -0.2, and the limit of 0
    // then still admits places with no travel time.
    return away >= least && away <= Math.max(0, most)
  })
  const { name, town } = chance.pick(fitting)
  return { toplace: name, placetype: town.city === home.city ? '0' : '1' }
}

/** Returns the mileage and the costs in yuan that are entered for a trip. */
export function feesOf(chance: Chance, vehicle: Vehicle, kilometres: number) {
  // Varies the consumption by up to 8 percent either way, for a share between 0 and 1.
  const litres = (kilometres / 100) * litresPer100km(vehicle) * (0.92 + chance.share() * 0.16)
  return {
    totalmileage: Number(kilometres.toFixed(1)),
    etccharge: kilometres > 120 ? Math.round(kilometres * 0.36) : 0,
    parkingcharge: chance.pick(kilometres > 60 ? [0, 0, 5, 10, 15, 20] : [0, 0, 0, 0, 0, 5]),
    oilcharge: Math.round(litres * yuanPerLitre),
    othercharge: chance.happens(0.05) ? chance.between(10, 80) : 0,
  }
}
