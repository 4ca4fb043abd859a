import { expect, test, vi } from 'vitest'
import { functions } from '@/shell/routerBaseInfo'
import { attachCounts, todoTotal } from './todo'

vi.mock('@/shell/navigation', () => ({}))
vi.mock('@/features/account/user', () => ({ isLeaseUser: () => false }))

test('the total leaves out fleets and reminders, and takes a missing count for none', () => {
  const counts = { userCarApproval: '3', carSend: 2, assignFleet: 50, carInsuranceNotice: 50, sum: 105 }
  expect(todoTotal(counts as never)).toBe(5)
  expect(todoTotal({})).toBe(0)
})

test('counts go to the tiles of the same title, and the next counts replace them', () => {
  const numbers = () => functions().flatMap(({ name, number }) => (number ? [[name, number]] : []))
  attachCounts({ userCarApproval: 3, purchaseApproval: 4, maintenanceApproval: 1 })
  expect(numbers()).toEqual([
    ['用车审批', 3],
    ['车辆购置审批', 4],
    ['维保审批', 1],
  ])
  attachCounts({})
  expect(numbers()).toEqual([])
})
