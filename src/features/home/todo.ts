import { CalendarClock, FileQuestion, type LucideIcon, ShieldAlert } from '@lucide/vue'
import { isLeaseUser } from '@/features/account/user'
import { toast } from '@/kit/showing/messages'
import { isSame } from '@/outside/backend'
import { menuState } from '@/shell/homes'
import type { MenuItem } from '@/shell/menu'
import { openScreen, type RouteName } from '@/shell/navigation'
import { functions, type IconTone } from '@/shell/routerBaseInfo'

/** Number of the user's tasks in each business. `sum` is the total for the standard home. */
export type TodoCounts = Partial<Record<CountedBusiness | 'sum' | 'noOrderUses', number>>

export interface Shortcut<Count extends string = CountedBusiness | 'noOrderUses'> {
  name: string
  imgUrl: LucideIcon
  tone: IconTone
  /** Id of the menu item that the user needs to open the screen. If missing, every user may open it. */
  menuId?: number
  url: RouteName
  count: Count
  /** Hides the shortcut if the server sends no such count, or if the user lacks the menu item. */
  isExtra?: boolean
}

function granted<Count extends string>(
  name: string,
  menuId: number,
  url: RouteName,
  count: Count,
  isExtra = false,
): Shortcut<Count> {
  const { imgUrl, tone } = functions().find((entry) => entry.url === url)!
  return { name, imgUrl, tone, menuId, url, count, isExtra }
}

const extra = <Count extends string>(name: string, menuId: number, url: RouteName, count: Count) =>
  granted(name, menuId, url, count, true)

const businesses = [
  granted('用车审批', 2010, 'approvalList', 'userCarApproval'),
  granted('车队分派', 2068, 'deptAssignmentList', 'assignFleet'),
  granted('车辆分派', 2011, 'assignmentList', 'carSend'),
  granted('车辆回场', 2012, 'backList', 'carBack'),
  granted('回访评价', 2013, 'scoreList', 'visitScore'),
  granted('购置审批', 2097, 'carPurchaseApprovalList', 'purchaseApproval'),
  granted('处置审批', 2101, 'carDispositionApprovalList', 'dealApproval'),
  extra('车牌上牌审批', 2170, 'carPlateApprovalList', 'plateApproval'),
  extra('通行证审批', 2174, 'carPassportApprovalList', 'passApproval'),
  extra('使用性质调整审批', 2204, 'carEstablishAdjustUseTypeApproval', 'useAdjustment'),
  extra('车辆调剂审批', 2207, 'carEstablishAdjustCarApproval', 'carAdjustment'),
  extra('车辆编制调整审批', 2210, 'carEstablishAdjustCarStatusApproval', 'quotaAdjustment'),
  granted('保险审批', 2125, 'InsurancecheckList', 'insuranceApproval'),
  granted('维保审批', 2130, 'repaircheckList', 'maintenanceApproval'),
]

/** Names of the counts in the server's response. */
export type CountedBusiness =
  (typeof businesses)[number]['count'] | 'carInsuranceNotice' | 'carAnnualInspection'

/** The list under the bell icon of the standard home. */
export const shortcuts: Shortcut[] = [
  ...businesses,
  {
    name: '无单用车',
    imgUrl: FileQuestion,
    tone: 'orange',
    url: 'nosupplumentCar',
    count: 'noOrderUses',
  },
  {
    name: '保险提醒',
    imgUrl: ShieldAlert,
    tone: 'red',
    url: 'InsurancedateList',
    count: 'carInsuranceNotice',
  },
  {
    name: '年检提醒',
    imgUrl: CalendarClock,
    tone: 'red',
    url: 'repairdateList',
    count: 'carAnnualInspection',
  },
]

const provincialNames: Record<string, string> = { 车辆分派: '用车分派', 回访评价: '车辆评价' }

/** To-do list of the provincial-level home: without the assignment of fleets, and with two other titles. */
const todoList: Shortcut[] = businesses
  .filter(({ count }) => count !== 'assignFleet')
  .map((shortcut) => ({ ...shortcut, name: provincialNames[shortcut.name] ?? shortcut.name }))

/** Shortcuts for users of a leasing company, who assign cars and enter their return on separate screens. */
const companyList = [
  granted('租赁用车分派', 2283, 'rentassignmentList', 'carSend'),
  granted('租赁用车回场', 2284, 'rentbackList', 'carBack'),
]

/** Adds `companyList` if the user works for a leasing company. */
const withOwn = (list: Shortcut[]) => (isLeaseUser() ? [...list, ...companyList] : list)

export const ownTodoList = () => withOwn(todoList)

/** Converts a count from the server, which may be a string or missing, to an integer. */
export const wholeCount = (count: unknown) => Math.trunc(Number(count)) || 0

/** Returns the props of a count's badge. It is grey for 0 and hidden for an unknown count, such as a dash. */
export const badgeOf = (count?: number | string) => ({
  content: Number.isNaN(Number(count)) ? '' : count,
  color: wholeCount(count) ? undefined : 'var(--quiet)',
})

const added = (counts: TodoCounts, among: Shortcut[]) =>
  among.reduce((total, { count }) => total + wholeCount(counts[count]), 0)

export const todoTotal = (counts: TodoCounts) => added(counts, todoList)

export const bellTotal = (counts: TodoCounts) => wholeCount(counts.sum) + wholeCount(counts.noOrderUses)

/** Compares ids strictly: a menu item whose id is a string grants no shortcut. */
export const isPermitted = ({ menuId }: Shortcut, menu: MenuItem[]) =>
  menuId === undefined || menu.some(({ id }) => id === menuId)

/** Drops `isExtra` shortcuts that the server doesn't count or that the user may not open. */
export const shownShortcuts = (among: Shortcut[], counts: TodoCounts, menu: MenuItem[]) =>
  among.filter((shortcut) => !shortcut.isExtra || (shortcut.count in counts && isPermitted(shortcut, menu)))

export const mayOpenAlarms = (menu: MenuItem[]) => menu.some(({ id }) => isSame(id, 2087))

/** Opens any screen while the menu is not loaded, because permissions are unknown then. */
export function openPermitted(name: RouteName, isAllowed: boolean) {
  if (isAllowed || menuState.value !== 'there') void openScreen(name)
  else toast.failed('当前账号没有该功能权限！')
}

/** Finds the count of each function by its title. A function that the server has renamed gets no count. */
export function attachCounts(counts: TodoCounts) {
  const counted = withOwn(businesses)
  for (const entry of functions()) {
    const business = counted.find(({ name }) => [name, `车辆${name}`].includes(entry.name))
    entry.number = business ? wholeCount(counts[business.count]) : 0
  }
}
