/*
 * Builds the menu's groups and functions from `functionTable` once, when the module loads, and
 * holds them in one reactive object that is changed in place. Every group and function starts
 * hidden. `grantFunctions` resets the visibility and then shows what the permission tree contains,
 * while `retitleFunctions` adds to the present state. Both match tree and menu through
 * `grantedEntries`. `searchFunctions` rewrites `isShow` alone, so `authority` still holds the
 * result of the last grant, and a later grant undoes the search.
 */
import {
  Archive,
  ArrowLeftRight,
  Building2,
  CalendarCheck,
  CalendarPlus,
  CarFront,
  ChartBarBig,
  ChartColumn,
  ChartLine,
  ChartPie,
  Check,
  ClipboardCheck,
  ClipboardList,
  CopyPlus,
  CreditCard,
  FileCog,
  FileSearch,
  Fuel,
  Gauge,
  Gem,
  Hammer,
  Handshake,
  IdCard,
  KeyRound,
  KeySquare,
  LayoutGrid,
  MapPinned,
  Medal,
  OctagonAlert,
  Pencil,
  ReceiptText,
  RectangleEllipsis,
  Recycle,
  Route,
  Search,
  Shapes,
  Shield,
  ShieldCheck,
  ShieldPlus,
  ShoppingCart,
  Siren,
  SlidersHorizontal,
  SquareParking,
  Stamp,
  Star,
  Table2,
  Ticket,
  Toolbox,
  Umbrella,
  Undo2,
  Users,
  Wallet,
  Warehouse,
  Wrench,
  Zap,
  type LucideIcon,
} from '@lucide/vue'
import { reactive } from 'vue'
import { isSame } from '@/outside/backend'
import { type FunctionRoute, functionTable } from './functionTable'
import type { PermissionNode } from './menu'
import type { RouteName } from './navigation'

/** Colour of a group's tiles, as the name of a variable in `theme.css`. */
export type IconTone = 'blue' | 'green' | 'orange' | 'red' | 'teal' | 'violet'

export interface MenuFunction {
  imgUrl: LucideIcon
  sign?: LucideIcon
  tone: IconTone
  id: number | string
  name: string
  /** Badge: the number of tasks that wait behind the tile. */
  number: number
  url: RouteName
  /**
   * A grant sets this and `authority` together. A search changes only this one.
   */
  isShow: boolean
  authority: boolean
  isAdd?: boolean
  /**
   * An entry with this flag stays visible when `grantFunctions` resets the others, even if the
   * tree lacks it.
   */
  isAlwaysShow?: boolean
}

interface MenuGroup {
  id: number
  childname: string
  path: ''
  icon: ''
  isShow: boolean
  authority: boolean
  children: MenuFunction[]
}

/**
 * The `Record` type demands an icon for each `FunctionRoute`, so a route added to the table
 * without one fails the type check.
 */
const icons: Record<FunctionRoute, LucideIcon> = {
  carApply: CarFront,
  importantCarApply: Zap,
  approvalList: Stamp,
  deptAssignmentList: Warehouse,
  assignmentList: KeyRound,
  backList: SquareParking,
  scoreList: Star,
  carApplyDoneList: Archive,
  orderList: Search,
  repairList: CopyPlus,
  otherCarApply: Toolbox,
  socialborrowApply: Handshake,
  carPurchaseApply: ShoppingCart,
  carDispositionApply: Recycle,
  carPlateApply: RectangleEllipsis,
  carPassportApply: Ticket,
  carEstablishAdjustUseTypeApply: Shapes,
  carEstablishAdjustCarApply: ArrowLeftRight,
  carEstablishAdjustCarStatusApply: SlidersHorizontal,
  carPurchaseApprovalList: ShoppingCart,
  carDispositionApprovalList: Recycle,
  carPlateApprovalList: RectangleEllipsis,
  carPassportApprovalList: Ticket,
  carEstablishAdjustUseTypeApproval: Shapes,
  carEstablishAdjustCarApproval: ArrowLeftRight,
  carEstablishAdjustCarStatusApproval: SlidersHorizontal,
  carPurchaseQueryList: ShoppingCart,
  carDispositionQueryList: Recycle,
  carPlateQueryList: RectangleEllipsis,
  carPassportQueryList: Ticket,
  carEstablishAdjustUseTypeQuery: Shapes,
  carEstablishAdjustCarQuery: ArrowLeftRight,
  carEstablishAdjustCarStatusQuery: SlidersHorizontal,
  repairapply: Wrench,
  repaircheckList: ClipboardCheck,
  repairqueryList: FileCog,
  Insuranceapply: ShieldPlus,
  InsurancecheckList: ShieldCheck,
  InsurancequeryList: Shield,
  rentassignmentList: KeySquare,
  rentbackList: Undo2,
  rentrepairList: CalendarPlus,
  queryList: FileSearch,
  socialmoneyList: ChartBarBig,
  leaseAnalysisReport: ChartColumn,
  carFenceIndex: MapPinned,
  supervisionCheckList: ClipboardList,
  alarmList: Siren,
  privilegeCarList: Users,
  privilegeStandardList: Gem,
  carViolationList: OctagonAlert,
  departmentUseCarAnalysis: ChartPie,
  caruseCostList: Table2,
  departmentUseCarTrend: ChartLine,
  departmentUseCarOutAnalysis: IdCard,
  departmentUseCarOutStatement: Medal,
  carLongOil: Gauge,
  carTrajectory: Route,
  carCostList: ReceiptText,
  unitCostList: Building2,
  oilCostList: Fuel,
  etcCostList: CreditCard,
  insuranceCostList: Umbrella,
  maintenanceCostList: Hammer,
  inspectionCostList: CalendarCheck,
  otherCostList: Wallet,
}

/** Signs on the icons by group id. The groups for applying, approving and searching share the same icons. */
const signs: Record<number, LucideIcon> = { 2267: Pencil, 2268: Check, 2269: Search }

/**
 * Spread into each entry, so every group and function gets flags of its own and showing one
 * doesn't affect the others.
 */
const hidden = { isShow: false, authority: false }

/**
 * The route selects the icon and the group id selects the sign: a function in group 2267 gets its
 * route's icon with `Pencil`. A group without an entry in `signs` yields `undefined`, which the
 * optional field allows.
 */
const groups = functionTable.map(({ id, title, tone, functions }): MenuGroup => ({
  id,
  childname: title,
  path: '',
  icon: '',
  ...hidden,
  children: functions.map(([menuId, name, url]) => ({
    imgUrl: icons[url],
    sign: signs[id],
    tone,
    id: menuId,
    name,
    number: 0,
    url,
    ...hidden,
  })),
}))

/** All menu functions that the client supports, shared by all screens. */
export const routerBaseInfo = reactive({
  Router: groups,
  commonRouter: [
    { imgUrl: LayoutGrid, tone: 'blue' as IconTone, id: -1, name: '更多', number: 0, url: '' as const },
  ],
})

/**
 * Reads through the reactive object, so callers get the live entries, not copies, and a change to
 * one reaches the screens.
 */
export const functions = () => routerBaseInfo.Router.flatMap((group) => group.children)

/** Shows only the groups and functions in the top two levels of the permission tree. */
export function grantFunctions(tree: PermissionNode[]) {
  // The reset has to come before the grant. Otherwise functions from an earlier tree would stay
  // visible after a new tree no longer contains them.
  for (const entry of [...routerBaseInfo.Router, ...functions()]) {
    entry.authority = entry.isShow = 'isAlwaysShow' in entry && Boolean(entry.isAlwaysShow)
  }
  for (const { entry } of grantedEntries(tree)) entry.authority = entry.isShow = true
}

/** Shows the functions in the permission tree with the server's titles. Leaves all others unchanged. */
export function retitleFunctions(tree: PermissionNode[]) {
  for (const { entry, title } of grantedEntries(tree)) {
    entry.authority = entry.isShow = true
    // Only groups have `childname`, so its presence tells a group from a function.
    if ('childname' in entry) entry.childname = title
    else entry.name = title
  }
}

/**
 * Walks the client's own menu and looks up each entry in the tree, so nodes that the client
 * doesn't know drop out. A function counts only below the node of its own group: its id elsewhere
 * in the tree has no effect. A group node without children yields just the group. If a node occurs
 * twice, so does its entry, and `retitleFunctions` keeps the last title.
 */
function grantedEntries(tree: PermissionNode[]) {
  return routerBaseInfo.Router.flatMap((group) =>
    tree
      .filter((node) => isSame(node.id, group.id))
      .flatMap((node) => [
        { entry: group, title: node.title },
        ...group.children.flatMap((entry) =>
          (node.children ?? [])
            .filter((child) => isSame(child.id, entry.id))
            .map((child) => ({ entry, title: child.title })),
        ),
      ]),
  )
}

/** Shows only functions whose title contains the text. */
export function searchFunctions(text: string) {
  // Text of nothing but spaces counts as empty and shows everything.
  const everything = !text.trim()
  for (const group of routerBaseInfo.Router) {
    // Compares with the current name, so after `retitleFunctions` the search finds the server's
    // titles. Case matters.
    for (const entry of group.children) entry.isShow = everything || entry.name.includes(text)
    // Reads the flags set in the line above, so it must follow that loop. The group's own title
    // isn't searched.
    group.isShow = everything || group.children.some((entry) => entry.isShow)
  }
}
