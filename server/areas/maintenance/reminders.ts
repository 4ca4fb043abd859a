import dayjs from 'dayjs'
import type { ExpiryNotice } from '../../../src/features/maintenance/reminders.ts'
import { isWithin, unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, isSameValue, page, type Query } from '../../core/queries.ts'
import { everybody } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { vehiclesOf } from '../fleet/index.ts'
import { coveredUntil, type Vehicle } from '../fleet/vehicles.ts'

/** Days before the expiry: lists show a vehicle from `notice` on, the home counts it from `pressing` on. */
const notice = 120
const pressing = 30

/** Lists the vehicles whose insurance or inspection expires soon, the most urgent first. */
export function serveReminders(platform: Platform) {
  function due(user: User, search: Query): ExpiryNotice[] {
    const today = dayjs(platform.now()).startOf('day')
    const last = today.add(notice, 'day').format('YYYY-MM-DD 24')
    const endOf = (vehicle: Vehicle) =>
      isSameValue(search.type, '0') ? coveredUntil(vehicle, platform.time()) : vehicle.buyDate
    const soon = vehiclesOf(platform, user).filter((vehicle) => endOf(vehicle) && endOf(vehicle) <= last)
    return filter(soon, search, {
      carNo: ({ carNo }, text) => includes(carNo, text),
      // Vehicles belong to the fleet of a unit, so a search by department finds all vehicles of its unit.
      orgId: ({ orgId }, asked) => isWithin(platform, orgId, unitOf(platform, asked).orgId),
      orgNature: ({ orgId }, code) => isSameValue(unitOf(platform, orgId).institutionalnature, code),
    })
      .map((vehicle) => ({
        carNo: vehicle.carNo,
        departmentName: unitOf(platform, vehicle.orgId).orgName,
        brand: vehicle.comsolidversion,
        expiryTime: endOf(vehicle).slice(0, 10),
        remainDays: dayjs(endOf(vehicle).slice(0, 10)).diff(today, 'day'),
      }))
      .sort((one, other) => one.remainDays - other.remainDays)
  }

  const waiting = (type: string) => (user: User) =>
    due(user, { type }).filter(({ remainDays }) => remainDays <= pressing)
  platform.count('carInsuranceNotice', waiting('0'), '保险申请')
  platform.count('carAnnualInspection', waiting('1'), '维保申请')

  platform.post<Query>('/api/getCarNoticeDetail', everybody, ({ body, user }) => {
    const found = due(user, body)
    return { data: page(found, body.pageNum, body.pageSize, 1), totalSize: found.length }
  })
}
