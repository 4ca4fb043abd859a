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

type Row = [id: number | string, name: string, url: RouteName, icon: LucideIcon]

const group = (id: number, childname: string, tone: Tone, rows: Row[]): MenuGroup => ({
  id,
  childname,
  path: '',
  icon: '',
  isShow: false,
  authority: false,
  children: rows.map(([id, name, url, imgUrl]) => ({
    imgUrl,
    tone,
    id,
    name,
    number: 0,
    url,
    isShow: false,
    authority: false,
  })),
})

/** The functions that the client knows, in the order in which they are shown. One instance for all screens. */
export const routerBaseInfo = reactive({
  Router: [
    group(2008, '车辆调度', 'blue', [
      [2009, '用车申请', 'carApply', CarFront],
      [2178, '紧急用车申请', 'importantCarApply', Siren],
      [2010, '用车审批', 'approvalList', Stamp],
      [2068, '车队分派', 'deptAssignmentList', Warehouse],
      [2011, '车辆分派', 'assignmentList', KeyRound],
      [2012, '车辆回场', 'backList', SquareParking],
      [2013, '回访评价', 'scoreList', Star],
      [2070, '已完结申请', 'carApplyDoneList', Archive],
      [2014, '用车查询', 'orderList', Search],
      [2071, '批量补单', 'repairList', CopyPlus],
      [2072, '其他用车申请', 'otherCarApply', CarTaxiFront],
      [2016, '租赁用车申请', 'socialborrowApply', Handshake],
    ]),
    group(2267, '业务申请', 'teal', [
      [2093, '车辆购置申请', 'carPurchaseApply', ShoppingCart],
      [2100, '车辆处置申请', 'carDispositionApply', Recycle],
      [2169, '车辆上牌申请', 'carPlateApply', RectangleEllipsis],
      ['2173', '通行证申请', 'carPassportApply', Ticket],
      [2203, '使用性质调整申请', 'carEstablishAdjustUseTypeApply', Shapes],
      [2206, '车辆调剂申请', 'carEstablishAdjustCarApply', ArrowLeftRight],
      [2209, '车辆编制调整申请', 'carEstablishAdjustCarStatusApply', SlidersHorizontal],
    ]),
    group(2268, '业务审批', 'orange', [
      [2097, '车辆购置审批', 'carPurchaseApprovalList', ShoppingCart],
      [2101, '车辆处置审批', 'carDispositionApprovalList', Recycle],
      ['2170', '车牌上牌审批', 'carPlateApprovalList', RectangleEllipsis],
      ['2174', '通行证审批', 'carPassportApprovalList', TicketCheck],
      [2204, '使用性质调整审批', 'carEstablishAdjustUseTypeApproval', Shapes],
      [2207, '车辆调剂审批', 'carEstablishAdjustCarApproval', ArrowLeftRight],
      [2210, '车辆编制调整审批', 'carEstablishAdjustCarStatusApproval', SlidersHorizontal],
    ]),
    group(2269, '业务查询', 'violet', [
      [2098, '车辆购置查询', 'carPurchaseQueryList', ShoppingCart],
      [2102, '车辆处置查询', 'carDispositionQueryList', Recycle],
      ['2171', '车牌管理查询', 'carPlateQueryList', RectangleEllipsis],
      ['2175', '通行证查询', 'carPassportQueryList', Ticket],
      [2205, '使用性质调整查询', 'carEstablishAdjustUseTypeQuery', Shapes],
      [2208, '车辆调剂查询', 'carEstablishAdjustCarQuery', ArrowLeftRight],
      [2211, '车辆编制调整查询', 'carEstablishAdjustCarStatusQuery', SlidersHorizontal],
    ]),
    group(2240, '车辆维保管理', 'green', [
      [2241, '维保申请', 'repairapply', Wrench],
      [2242, '维保审批', 'repaircheckList', ClipboardCheck],
      [2243, '维保查询', 'repairqueryList', Search],
    ]),
    group(2226, '车辆保险管理', 'blue', [
      [2227, '保险申请', 'Insuranceapply', ShieldPlus],
      [2228, '保险审批', 'InsurancecheckList', ShieldCheck],
      [2229, '保险查询', 'InsurancequeryList', Shield],
    ]),
    group(2278, '社会化租赁', 'teal', [
      [2283, '租赁用车分派', 'rentassignmentList', KeyRound],
      [2284, '租赁用车回场', 'rentbackList', SquareParking],
      [2285, '租赁用车补单', 'rentrepairList', CopyPlus],
    ]),
    group(2015, '社会化租赁', 'teal', [
      [2018, '租赁订单查询', 'queryList', Search],
      [2150, '部门使用情况分析', 'socialmoneyList', ChartPie],
      [2151, '统计分析报表', 'leaseAnalysisReport', ChartColumn],
    ]),
    group(2077, '电子围栏', 'green', [[2078, '围栏设置', 'carFenceIndex', MapPinned]]),
    group(2087, '监督检查', 'red', [
      [2152, '监督检查信息管理', 'supervisionCheckList', ClipboardList],
      [2088, '智能监管', 'alarmList', BellRing],
      [2104, '超编制配备车辆', 'privilegeCarList', Users],
      [2158, '超标准配置车辆', 'privilegeStandardList', Gem],
      [2089, '违章管理', 'carViolationList', OctagonAlert],
    ]),
    group(2034, '运营管理', 'violet', [
      [2039, '部门用车分析', 'departmentUseCarAnalysis', ChartPie],
      [2271, '车辆运行报表', 'caruseCostList', ClipboardList],
      [2099, '部门月度用车趋势', 'departmentUseCarTrend', ChartLine],
      [2044, '司机出车分析', 'departmentUseCarOutAnalysis', IdCard],
      [2135, '司机考核报表', 'departmentUseCarOutStatement', Medal],
      [2045, '车辆里程油耗分析', 'carLongOil', Gauge],
      ['2043', '行驶轨迹', 'carTrajectory', Route],
    ]),
    group(2050, '车辆运营费用分析', 'orange', [
      [2090, '车辆费用报表', 'carCostList', ReceiptText],
      [2224, '单位费用总览', 'unitCostList', Building2],
      [2051, '能耗费用', 'oilCostList', Fuel],
      [2052, 'ETC费用', 'etcCostList', CreditCard],
      [2054, '保险费用', 'insuranceCostList', Shield],
      [2055, '维保费用', 'maintenanceCostList', Wrench],
      [2056, '年检费用', 'inspectionCostList', CalendarCheck],
      [2057, '其他费用', 'otherCostList', Wallet],
    ]),
  ],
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
