import type { VehicleCard } from '@/features/organisation/vehicleCard'
import { type Card, type Lines, phoneLine } from '@/kit/showing/lines'
import { maintenanceKind, repairDays } from './application'
import type { Maintenance, MaintenanceRow } from './records'
import type { ShownMaintenance } from './useMaintenance'

export const maintenanceCard = (row: MaintenanceRow): Card => ({
  lead: [['车牌号', row.carno]],
  status: row.statusName,
  lines: [
    ['维修开始时间', row.repairbegin],
    ['维修结束时间', row.repairend],
    ['维修厂名称', row.repaircompanyname],
    ['所属部门', row.orgName],
    ['车架号', row.vin],
  ],
  serial: ['订单号', row.bizid],
})

type Shop = Pick<Maintenance, 'repaircompanyname' | 'repaircompanyphone' | 'repaircompanyaddress'>

export const shopLines = (shop: Shop, addressLabel: string): Lines => [
  ['汽修厂名称：', shop.repaircompanyname],
  phoneLine('汽修厂电话：', shop.repaircompanyphone),
  [addressLabel, shop.repaircompanyaddress],
]

/** Props of `RecordLines` for an application. */
export const described = (
  record: Maintenance,
  kindLabel: string,
  shop: Lines,
): Record<'lead' | 'lines', Lines> => ({
  lead: [
    ['车牌号：', record.carno],
    [kindLabel, maintenanceKind(record)],
  ],
  lines: [
    ['故障描述：', record.wrongdesc],
    ['维修时间：', repairDays(record)],
    ['送修人：', record.drivername],
    phoneLine('联系人手机号：', record.driverphone),
    ...shop,
    ['车辆型号：', record.carmodel],
    ['仪表盘里程：', record.curmileage],
    ['车架号：', record.carbrand],
    ['维保单位：', record.orgname],
    ['维修单编号：', record.bizid],
  ],
})

export const maintenanceDecisionLines = (record: ShownMaintenance): Lines => [
  ['审批结果：', record.approvalResult],
  ['审批状态：', record.approvalStatus],
  ['审批人：', record.captainname],
  phoneLine('联系人手机号：', record.secondApprovalopinions),
  ['所属部门：', record.orgname],
  ['审批时间：', record.captainconfirmdate],
  ['审批意见：', record.firstApprovalopinions],
]

export const repairedVehicleLines = (card: VehicleCard): Lines => [
  ['车辆里程：', card.driverMiles],
  ['年检日期：', card.buyDate],
  ['保养日期：', card.insnumberEdate],
]
