import {
  Archive,
  ArrowLeftRight,
  BellRing,
  Building2,
  CalendarCheck,
  CarFront,
  CarTaxiFront,
  ChartColumn,
  ChartLine,
  ChartPie,
  ClipboardCheck,
  ClipboardList,
  CopyPlus,
  CreditCard,
  Fuel,
  Gauge,
  Gem,
  Handshake,
  IdCard,
  KeyRound,
  LayoutGrid,
  MapPinned,
  Medal,
  OctagonAlert,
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
  Ticket,
  TicketCheck,
  Users,
  Wallet,
  Warehouse,
  Wrench,
  type LucideIcon,
} from 'lucide-vue-next'
import { reactive } from 'vue'
import { type FunctionRoute, functionTable } from './functionTable'
import { isSame, type PermissionNode } from './menu'
import type { RouteName } from './navigation'

/** The colour that the tiles of a group share, by its name in the theme. */
export type Tone = 'blue' | 'green' | 'orange' | 'red' | 'teal' | 'violet'

export interface MenuFunction {
  imgUrl: LucideIcon
  tone: Tone
  id: number | string
  name: string
  /** Badge: how much waits behind the function. */
  number: number
  url: RouteName
  isShow: boolean
  authority: boolean
  isAdd?: boolean
  isAlwaysShow?: boolean
}

export interface MenuGroup {
  id: number
  childname: string
  path: ''
  icon: ''
  isShow: boolean
  authority: boolean
  children: MenuFunction[]
}

const icons: Record<FunctionRoute, LucideIcon> = {
  carApply: CarFront,
  importantCarApply: Siren,
  approvalList: Stamp,
  deptAssignmentList: Warehouse,
  assignmentList: KeyRound,
  backList: SquareParking,
  scoreList: Star,
  carApplyDoneList: Archive,
  orderList: Search,
  repairList: CopyPlus,
  otherCarApply: CarTaxiFront,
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
  carPassportApprovalList: TicketCheck,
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
  repairqueryList: Search,
  Insuranceapply: ShieldPlus,
  InsurancecheckList: ShieldCheck,
  InsurancequeryList: Shield,
  rentassignmentList: KeyRound,
  rentbackList: SquareParking,
  rentrepairList: CopyPlus,
  queryList: Search,
  socialmoneyList: ChartPie,
  leaseAnalysisReport: ChartColumn,
  carFenceIndex: MapPinned,
  supervisionCheckList: ClipboardList,
  alarmList: BellRing,
  privilegeCarList: Users,
  privilegeStandardList: Gem,
  carViolationList: OctagonAlert,
  departmentUseCarAnalysis: ChartPie,
  caruseCostList: ClipboardList,
  departmentUseCarTrend: ChartLine,
  departmentUseCarOutAnalysis: IdCard,
  departmentUseCarOutStatement: Medal,
  carLongOil: Gauge,
  carTrajectory: Route,
  carCostList: ReceiptText,
  unitCostList: Building2,
  oilCostList: Fuel,
  etcCostList: CreditCard,
  insuranceCostList: Shield,
  maintenanceCostList: Wrench,
  inspectionCostList: CalendarCheck,
  otherCostList: Wallet,
}

const hidden = { isShow: false, authority: false }

const groups = functionTable.map(({ id, title, tone, functions }): MenuGroup => ({
  id,
  childname: title,
  path: '',
  icon: '',
  ...hidden,
  children: functions.map(([id, name, url]) => ({
    imgUrl: icons[url],
    tone,
    id,
    name,
    number: 0,
    url,
    ...hidden,
  })),
}))

/** The functions that the client knows. One instance for all screens. */
export const routerBaseInfo = reactive({
  Router: groups,
  commonRouter: [
    { imgUrl: LayoutGrid, tone: 'blue' as Tone, id: -1, name: '更多', number: 0, url: '' as const },
  ],
})

export const functions = () => routerBaseInfo.Router.flatMap((group) => group.children)

/** Shows what the permission tree holds: a top-level node grants a group, its direct children the functions. */
export function grantFunctions(tree: PermissionNode[]) {
  for (const entry of [...routerBaseInfo.Router, ...functions()]) {
    entry.authority = entry.isShow = 'isAlwaysShow' in entry && Boolean(entry.isAlwaysShow)
  }
  for (const { entry } of granted(tree)) entry.authority = entry.isShow = true
}

/** Shows what the tree holds under the server's own titles; whatever else is shown stays. */
export function retitleFunctions(tree: PermissionNode[]) {
  for (const { entry, title } of granted(tree)) {
    entry.authority = entry.isShow = true
    if ('childname' in entry) entry.childname = title
    else entry.name = title
  }
}

function granted(tree: PermissionNode[]) {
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

/** Narrows what is shown to the titles that contain the text. */
export function searchFunctions(text: string) {
  const everything = !text.trim()
  for (const group of routerBaseInfo.Router) {
    for (const entry of group.children) entry.isShow = everything || entry.name.includes(text)
    group.isShow = everything || group.children.some((entry) => entry.isShow)
  }
}
