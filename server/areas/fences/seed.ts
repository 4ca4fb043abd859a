/*
 * Creates sample fences of every type for several units, binds vehicles to them and then
 * calculates the alarms of the past week. Organisations and vehicles must exist before, because
 * the fences look up their owner by name and their cars by unit.
 */
import { organisations, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { nextKey } from '../../core/records.ts'
import { vehicles } from '../fleet/vehicles.ts'
import { moved, type Point } from '../monitoring/province/geometry.ts'
import { searchPlaces } from '../monitoring/province/places.ts'
import { townsNamed } from '../monitoring/province/towns.ts'
import { watches, watchFences } from './crossings.ts'
import { alarmTypes, areaTypes, fences, type StoredFence } from './fences.ts'

const { entering, leaving, both } = alarmTypes
const week = 7 * 24 * 3_600_000

/** Converts corners "east north", in kilometres from `centre`, to points. */
const around = (centre: Point, corners: string) =>
  corners.split(', ').map((corner) => {
    // The corner "-2 2" lies 2 km west and 2 km north of the centre; `moved` receives metres.
    const [east, north] = corner.split(' ').map(Number)
    return moved(centre, east * 1000, north * 1000)
  })

export function seedFences(platform: Platform) {
  // `cars` is an upper limit: a unit with fewer suitable vehicles binds all of them. `more` is
  // spread last, so it can override any default, such as `eOn` or the hours.
  function add(unit: string, cars: number, eName: string, eAlarmtype: string, more: Partial<StoredFence>) {
    const [{ orgId }] = organisations(platform).by('orgName', unit)
    const fleet = vehicles(platform).rows.filter(
      (one) => one.keyId && unitOf(platform, one.orgId).orgId === orgId,
    )
    fences(platform).add({
      eId: nextKey(platform, 'WL'),
      orgId,
      eName,
      eAlarmtype,
      eOn: 1,
      timeOn: 0,
      eStartime: '00:00',
      eEndtime: '23:59',
      areatype: areaTypes.area,
      outline: [],
      carIds: fleet.slice(0, cars).map(({ carId }) => carId),
      ...more,
    })
  }

  const [capital, mountain] = townsNamed('南昌市 庐山市').map(({ centre }) => centre)
  const placeOf = (name: string) => searchPlaces(name)[0].point
  const circle = (centre: Point, radius: number) => ({
    areatype: areaTypes.circle,
    outline: [centre],
    radius,
  })
  const city = { province: 360000, city: 360100, area: '' }

  add('省教育厅', 4, '不得驶出南昌市', leaving, city)
  add('省交通运输厅', 6, '庐山风景区', entering, circle(mountain, 6000))
  // Clearing the city widens the fence to the whole province, so the alarm comes at its border.
  add('省财政厅', 24, '省界', leaving, { ...city, city: '' })
  add('省财政厅', 3, '会展中心会议保障', both, { ...circle(placeOf('红谷滩会展中心'), 1500), eOn: 0 })
  add('省财政厅', 12, '昌北机场夜间管控', entering, {
    areatype: areaTypes.rectangle,
    outline: around(placeOf('昌北国际机场'), '-2 -2, -2 2, 2 2, 2 -2'),
    timeOn: 1,
    eStartime: '20:00',
  })
  add('省财政厅', 24, '庐山风景区', entering, circle(mountain, 6000))
  add('省财政厅', 8, '南昌中心城区', leaving, {
    areatype: areaTypes.polygon,
    outline: around(capital, '-10 -4, -9 6, -2 10, 7 9, 11 1, 8 -8, -3 -11'),
    timeOn: 1,
    eStartime: '08:00',
    eEndtime: '18:00',
  })

  // Must follow the last `add`, because only fences that exist by then are evaluated. Without a
  // stored start, the calculation would begin at the present moment and find no crossings.
  watches(platform).add({ name: 'fences', until: platform.now().getTime() - week })
  watchFences(platform)
}
