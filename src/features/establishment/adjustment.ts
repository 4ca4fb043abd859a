import type { Business } from '@/features/applications/business'
import { type Form, letterFault, newForm, rowFault } from '@/features/applications/form'
import type { VehicleCard } from '@/features/organisation/vehicleCard'
import type { Fault } from '@/kit/asking/faults'
import { publicFun } from '@/kit/publicFun'
import type { Choice } from '@/kit/reading/dictionary'
import { type Lines, phoneLine } from '@/kit/showing/lines'
import { type Code, isSame } from '@/outside/backend'
import { adjustmentLists } from './api'
import {
  type AdjustedCar,
  adjustmentKinds,
  type AdjustmentRow,
  adjustType,
  type EnteredAdjustment,
} from './records'

export const adjustmentKind = (row?: AdjustmentRow, names = adjustmentKinds) =>
  names[Number(row?.adjustType)] ?? ''

/** Labels of `approveStatus`, except for withdrawn requests. In other businesses, 1 and 3 are swapped. */
const statusTexts: Record<string, string> = { 0: '未受理', 1: '审批驳回', 2: '审批通过', 3: '已受理' }
export const adjustmentStatuses: Choice[] = [
  { text: '请选择', value: '' },
  ...Object.entries(statusTexts).map(([value, text]) => ({ text, value })),
]

/** Returns the first value of a field and, if the cars differ, the number of different values. */
const inShort = (cars: AdjustedCar[], member: keyof AdjustedCar, counted: string) => {
  const [first, ...others] = new Set(cars.map((car) => car[member]))
  return others.length ? `${first} 等${others.length + 1}${counted}` : first
}

const targets = (cars: AdjustedCar[], kind: string): Lines => [
  ['调整至使用性质', kind === adjustType.use && inShort(cars, 'toUseNature', '种')],
  ['调整至单位', kind === adjustType.unit && inShort(cars, 'toOrgName', '个单位')],
]

const factsOf = (car: AdjustedCar): Lines => [
  ['车辆单位名称', car.carOrgName],
  ['使用性质', car.useNature],
  ['车型', car.carType],
  ['车架号', car.carFrameNo],
]

/** Empty for a change of quota, whose `carTable` contains only a placeholder. */
const carsOf = (row?: AdjustmentRow) =>
  row && row.adjustType !== adjustType.quota ? (row.carTable ?? []) : []

/** If the row contains no present quota, shows the number of vehicles instead. */
function quotaLines(row: AdjustmentRow, carTotal?: Code): Lines {
  if (row.adjustType !== adjustType.quota) return []
  const quota = String(row.nowestablishmentCount ?? '')
  return [
    // After the approval, this number is the former quota.
    [quota && isSame(row.approveStatus, 2) ? '原编制数' : '现有编制数', quota || carTotal],
    ['编制数拟调整为', row.establishmentCount],
  ]
}

/** Settings of the request lists. Without `kind`, a list contains requests of all kinds. */
export const adjustments = (kind = '', names = adjustmentKinds): Business<AdjustmentRow> => ({
  screens: {
    waiting: 'pelOrganizationApprovalDetail',
    all: 'pelOrganizationQueryDetail',
    returned: 'pelOrganizationQueryEdit',
  },
  lists: adjustmentLists(kind),
  standing: (row) => ({
    id: row.establishCarId,
    number: row.establishmentId,
    account: row.createUser,
    task: row.taskDTO,
    stage: row.flowStatus,
    progress: statusTexts[row.approveStatus] ?? row.flowStatus,
  }),
  card(row) {
    const cars = carsOf(row)
    const about: Lines = [
      ['调整类型', !kind && adjustmentKind(row, names)],
      ['申请时间', publicFun.formatTimeShort(row.applyTime)],
    ]
    if (!cars.length) {
      const quota = quotaLines(row, row.carTotalSize)
      return {
        lead: [['申请单位', row.applyOrgName], ...quota.slice(1)],
        lines: [...quota.slice(0, 1), ...about],
      }
    }
    return {
      lead: [['车牌号', inShort(cars, 'carNo', '辆')]],
      lines: [...targets(cars, row.adjustType), ...about, ...(cars.length > 1 ? [] : factsOf(cars[0]))],
    }
  },
})

/** Props of `ApplicationDetail`. `carTotal` is the present number of vehicles in the unit. */
export const adjustmentDetail = (
  row: AdjustmentRow | undefined,
  carTotal: Code | undefined,
  about: Lines = [],
) => ({
  heading: '编制调整申请表',
  head: [
    ['申请单位', row?.applyOrgName],
    ...about,
    ...(row ? quotaLines(row, carTotal) : []),
    ['车辆总数', carTotal],
    ['联系人', row?.contactPerson],
    phoneLine('联系电话', row?.contactPhone),
    ['申请时间', publicFun.formatTimeShort(row?.applyTime)],
    ['申请单号', row?.establishmentId],
  ] as Lines,
  vehicleHeading: '车辆信息',
  vehicles: carsOf(row).map((car) => ({
    lead: [['车牌号', car.carNo], ...targets([car], row!.adjustType)] as Lines,
    lines: factsOf(car),
  })),
  stage: row?.flowStatus,
  lettersLabel: '编制申请函',
  letters: row?.multifiles ?? undefined,
})

/** State of the request form. A change of `kind` keeps the input for the other kinds. */
export interface Adjustment extends Form<AdjustedCar> {
  carTotal: Code
  nowCount: string
  newCount: string
}

export const noCar = (): AdjustedCar => ({
  carNo: '',
  carOrgId: '',
  carOrgName: '',
  carFrameNo: '',
  carType: '',
  useNature: '',
  toUseNature: '',
  toOrgId: '',
  toOrgName: '',
})

export const newAdjustment = (kind: string = adjustType.use): Adjustment => ({
  ...newForm(noCar()),
  kind,
  carTotal: '',
  nowCount: '',
  newCount: '',
})

export const adjustmentOf = (row?: AdjustmentRow): Adjustment => ({
  orgId: row?.applyOrgId ?? '',
  orgName: row?.applyOrgName ?? '',
  contact: row?.contactPerson ?? '',
  phone: row?.contactPhone ?? '',
  kind: row?.adjustType ?? '',
  vehicles: carsOf(row).map((car) => ({ ...car })),
  letters: row?.multifiles ?? [],
  carTotal: row?.carTotalSize ?? '',
  nowCount: String(row?.nowestablishmentCount ?? ''),
  newCount: String(row?.establishmentCount ?? ''),
})

/** Fields of a car that its vehicle card fills in. */
export const carOf = (card: Partial<VehicleCard>): Partial<AdjustedCar> => ({
  carOrgId: card.orgId ?? '',
  carOrgName: card.orgName ?? '',
  carFrameNo: card.vin ?? '',
  carType: card.tcarModelIdStr ?? '',
  useNature: card.carUseidStr ?? '',
})

const isCount = (text: string) => /^[1-9]\d*$/.test(text)

/** Checks the requested change: the new quota, or the new use or unit of each car. */
export function wishFault(form: Adjustment): Fault | undefined {
  if (form.kind === adjustType.quota) {
    return isCount(form.newCount) ? undefined : ['编制数拟调整为必须为正整数！', '编制数拟调整为']
  }
  if (!form.vehicles.length) return ['车辆信息不能为空！']
  return rowFault(form, ({ carNo, toUseNature, toOrgName }) => {
    if (!carNo) return ['车辆信息不能为空！', '车牌号']
    if (form.kind === adjustType.use) {
      return toUseNature ? undefined : ['调整至使用性质不能为空！', '调整至使用性质']
    }
    return toOrgName ? undefined : ['调整至单位不能为空！', '调整至单位']
  })
}

export function adjustmentFault(form: Adjustment): Fault | undefined {
  const isQuota = form.kind === adjustType.quota
  if (isQuota && !isCount(form.nowCount)) return ['现有编制数为必须为正整数！', '现有编制数']
  return (isQuota && wishFault(form)) || (letterFault(form) ?? wishFault(form))
}

export const adjustmentRequest = (form: Adjustment): EnteredAdjustment => ({
  applyOrgId: form.orgId,
  applyOrgName: form.orgName,
  contactPerson: form.contact,
  contactPhone: form.phone,
  adjustType: form.kind,
  carTotalSize: form.carTotal,
  nowestablishmentCount: form.nowCount,
  establishmentCount: form.newCount,
  carTable: form.kind === adjustType.quota ? [{ establishCarId: '999999' }] : form.vehicles,
  multifiles: form.letters,
})
