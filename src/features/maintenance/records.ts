import type { Amount } from '@/kit/money'

/** Initial values of the application form. */
export const emptyForm = {
  orgname: '',
  orgpid: '',
  /** 1: repair; 2: regular service. */
  ordertype: '1',
  repairbegin: '',
  repairend: '',
  carno: '',
  carmodel: '',
  /** The frame number. */
  carbrand: '',
  carid: '',
  curmileage: '',
  drivername: '',
  driverphone: '',
  driverid: '',
  wrongdesc: '',
  repaircompanyname: '',
  repaircompanyphone: '',
  repaircompanyaddress: '',
  repaircompanyid: '',
}
export type MaintenanceForm = typeof emptyForm

/** Maps the keys in the results of the pickers for drivers and repair shops to form fields. */
export const pickedMembers = {
  contactsName: 'drivername',
  contactsPhone: 'driverphone',
  'info-driverid': 'driverid',
  'info-repaircompanyname': 'repaircompanyname',
  'info-repaircompanyphone': 'repaircompanyphone',
  'info-repaircompanyaddress': 'repaircompanyaddress',
  'info-repaircompanyid': 'repaircompanyid',
} as const

/** The repair or service of a vehicle, from the application to its rating. */
export interface Maintenance extends Omit<MaintenanceForm, 'ordertype'> {
  bizid: string
  status: number
  ordertype: number | string
  /** The leader who decided: name, mobile number, time and opinion. */
  captainname?: string
  secondApprovalopinions?: string
  captainconfirmdate?: string
  firstApprovalopinions?: string
  /** Name and path of the settlement sheet. */
  filername?: string | null
  filerpath?: string | null
  scorer?: number | null
  scorecontent?: string | null
}

export const maintenanceStatus = {
  filed: 0,
  closed: 1,
  awaitsShop: 2,
  awaitsBudget: 3,
  awaitsSheet: 4,
  awaitsRating: 5,
  returned: 9,
} as const

export const maintenanceStatusNames: Record<number, string> = {
  [maintenanceStatus.filed]: '未审批',
  [maintenanceStatus.closed]: '已完结',
  [maintenanceStatus.awaitsShop]: '待选择维修厂',
  [maintenanceStatus.awaitsBudget]: '待添加费用',
  [maintenanceStatus.awaitsSheet]: '待上传附件',
  [maintenanceStatus.awaitsRating]: '待评价',
  [maintenanceStatus.returned]: '审批不通过',
}

/** Only the approval list returns the task. Only the query list returns status, unit and shop. */
export interface MaintenanceRow {
  bizid: string
  statusName: string
  carno: string
  vin: string
  repairbegin: string
  repairend: string
  status?: number
  orgName?: string
  repaircompanyname?: string
  taskId?: string
  processInstanceId?: string
}

export interface LastShop {
  repairName?: string
  repairPhone?: string
  repairAddress?: string
}

/** In the order of `costtype`, which starts at 1. */
export const costNames = ['维修诊断费', '检测费', '材料费', '工时费', '加工费', '管理费', '税金', '其他费用']

export interface CostLine {
  bizid?: string
  costid?: string
  costtype: number
  costname: string
  price: Amount
  remark: string
}

export interface MaterialLine {
  bizid: string
  materialname: string
  materialspecifications: string
  materialunit: string
  /** The quantity. */
  amount: Amount
  price: Amount
  sumprice: Amount
  remark: string
}

export interface WorkLine {
  bizid: string
  fixpro: string
  totalhour: Amount
  unitprice: Amount
  fixcharge: Amount
  fixremark: string
}

/** The charges of the repair shop. */
export interface BudgetLines {
  maintenanceCostTableData: CostLine[]
  materialsData: MaterialLine[]
  manhourData: WorkLine[]
}

/** Repair costs of a period, by vehicle type, vehicle age and repair shop. */
export interface CostAnalysis {
  model: { carmodel: string; totalprice: Amount }[]
  carServiceLifeMap: { caruseryear: string; totalprice: Amount }[]
  factory: { maintenanceshop: string; totalprice: Amount }[]
}
