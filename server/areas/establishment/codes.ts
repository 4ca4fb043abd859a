import type * as purchases from '../../../src/features/establishment/purchase/records.ts'
import type * as adjustments from '../../../src/features/establishment/records.ts'

export const adjustType = { use: '0', unit: '1', quota: '2' } satisfies Record<
  keyof typeof adjustments.adjustType,
  string
>
/** The kinds of adjustment, by `adjustType`. Menu functions append 申请, 审批 or 查询 to these names. */
export const kinds = ['使用性质调整', '车辆调剂', '车辆编制调整']

export const purchaseStatus = { waiting: 0, passed: 1, returned: 3 } satisfies Record<
  keyof typeof purchases.purchaseStatus,
  number
>
