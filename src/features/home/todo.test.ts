/*
 * Checks how to-do counts are added up and how they are attached to the shared menu entries.
 */
import { expect, test, vi } from 'vitest'
import { functions } from '@/shell/routerBaseInfo'
import { attachCounts, todoTotal } from './todo'

vi.mock('@/shell/navigation', () => ({}))
// With `false`, `withOwn` leaves out the leasing shortcuts, so `attachCounts` matches only
// `businesses`.
vi.mock('@/features/account/user', () => ({ isLeaseUser: () => false }))

test('the number of tasks leaves out fleet assignments and reminders, and treats a missing count as 0', () => {
  // Only '3' and 2 count, which gives 5. `sum` is ignored too.
  const counts = { userCarApproval: '3', carSend: 2, assignFleet: 50, carInsuranceNotice: 50, sum: 105 }
  expect(todoTotal(counts as never)).toBe(5)
  expect(todoTotal({})).toBe(0)
})

test('each tile of the menu shows the number of tasks for its title, and new numbers replace all old ones', () => {
  const numbers = () => functions().flatMap(({ name, number }) => (number ? [[name, number]] : []))
  attachCounts({ userCarApproval: 3, purchaseApproval: 4, maintenanceApproval: 1 })
  // '购置审批' matches the menu's '车辆购置审批' through the prefix '车辆'.
  expect(numbers()).toEqual([
    ['用车审批', 3],
    ['车辆购置审批', 4],
    ['维保审批', 1],
  ])
  attachCounts({})
  expect(numbers()).toEqual([])
})
