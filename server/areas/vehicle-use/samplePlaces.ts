/*
 * Picks a random place whose town is a suitable drive from the home town, and keeps the travel
 * time of each pair of towns, so that later picks need not measure it again.
 */
import type { Chance } from '../../core/samples/chance.ts'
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

/** A place that is worth a trip of so many hours, and that leaves time there. */
export function destination(chance: Chance, { town: home }: Spot, hours: number) {
  // The travel time is one way: 8 hours give 0.3 to 2.2, which leaves at least 3.6 hours there.
  const [least, most] = hours > 24 ? [1.5, 7] : hours > 5 ? [0.3, hours / 2 - 1.8] : [0, hours / 2 - 1.2]
  const fitting = places.filter(({ town }) => {
    const away = hoursFrom(home, town)
    return away >= least && away <= Math.max(0, most)
  })
  const { name, town } = chance.pick(fitting)
  return { toplace: name, placetype: town.city === home.city ? '0' : '1' }
}
