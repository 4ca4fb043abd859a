/*
 * Describes vehicle purchases to the shared asset lists and converts one purchase between three
 * shapes. A stored `AssetLine` becomes an editable `Purchase` through `purchaseOf`,
 * `purchaseFault` checks that row, and `sentPurchase` turns it into the line to be written.
 * Replacement or addition is the choice that runs through it all: it decides whether the old
 * vehicle's facts are listed, which fields are required and who acts after the approval.
 */
import { progress } from '@/features/applications/stages'
import type { Fault } from '@/kit/asking/faults'
import { publicFun } from '@/kit/publicFun'
import type { Lines } from '@/kit/showing/lines'
import { isSame } from '@/outside/backend'
import { assetLists } from '../lines/api'
import {
  lineBusiness,
  type LineBusiness,
  noOldVehicle,
  type OldVehicle,
  oldVehicleFacts,
  oldVehicleFault,
  oldVehicleOf,
} from '../lines/line'
import { type AssetLine, fromWhere, orderStatus, type SentAssetLine } from '../lines/records'

export const purchaseKinds: Record<string, string> = {
  [orderStatus.replacement]: '更新',
  [orderStatus.addition]: '新增',
}
/**
 * Whatever does not match the replacement code counts as an addition, so the result is one of the
 * two keys of `purchaseKinds`.
 */
export const purchaseKind = ({ orderstatus }: AssetLine) =>
  isSame(orderstatus, orderStatus.replacement) ? orderStatus.replacement : orderStatus.addition
const replaces = (line: AssetLine) => purchaseKind(line) === orderStatus.replacement

const newVehicleLines = (line: AssetLine): Lines => [
  ['拟购车车型', line.buyCarType],
  ['拟购车动力类型', line.powerType],
]
/**
 * An addition gives an empty list, so callers can spread the result without asking for the kind.
 */
const oldVehicleLines = (line: AssetLine): Lines =>
  replaces(line)
    ? [
        ...oldVehicleFacts(oldVehicleOf(line)),
        ['原车使用性质', line.oldCarNature],
        ['是否保留车牌', isSame(line.isKeepLicense, 0) ? '否' : '是'],
      ]
    : []

/**
 * `lineBusiness` is spread first so that the members below replace its defaults.
 */
export const purchase: LineBusiness = {
  ...lineBusiness,
  screens: {
    waiting: 'carPurchaseApprovalDetail',
    all: 'carPurchaseApprovalDetail',
    returned: 'carPurchaseApprovalEdit',
  },
  lists: assetLists(fromWhere.purchase, ({ kind }) => ({ orderStatus: kind })),
  card: (line) => ({
    lead: [
      ['拟购车车辆品牌', line.carmodel],
      ['原车车牌号', line.oldcarno],
    ],
    lines: [
      ['申请单位', line.orgName],
      ['申请类型', purchaseKinds[purchaseKind(line)]],
      ['申请时间', publicFun.formatTimeShort(line.createdate)],
      ...newVehicleLines(line),
      ['车辆所属单位', line.carUnitName],
      ...oldVehicleLines(line),
    ],
  }),
  // Unlike on the card, the old plate depends on the kind here: an addition passes `false` in
  // place of a plate.
  vehicle: (line) => ({
    lead: [
      ['拟购车车辆品牌', line.carmodel],
      ['原车牌号', replaces(line) && line.oldcarno],
    ],
    lines: [...newVehicleLines(line), ['车辆所属单位', line.carUnitName], ...oldVehicleLines(line)],
  }),
  // A replacement goes from approved (the applicant uploads the disposal plan) through plan sent
  // (the plan is confirmed) to plan confirmed (the handler uploads the bill). An addition has no
  // plan, so its handler gets the last step as soon as it is approved.
  followUp(line, { userId, isHandler }) {
    const isAt = (code: string) => isSame(line.endsttaus, code)
    // Returns for other users too. If it fell through, a handler could upload the bill of a
    // replacement before its plan exists.
    if (isAt(progress.approved) && replaces(line)) return isSame(line.applyuser, userId) && '上传处置方案'
    if (isAt(progress.planSent)) return '确认处置方案'
    return (isAt(progress.approved) || isAt(progress.planConfirmed)) && isHandler && '上传提货单'
  },
}

/** A row of the form: the new vehicle and, in a replacement, the old one. */
export interface Purchase extends OldVehicle {
  /** `isKeepLicense`, `powerTypeStr` and `buyCarType` are labels. The other choices are codes. */
  isKeepLicense: string
  isKeepLicenseValue: string
  powerTypeStr: string
  powerType: string
  buyCarType: string
  carBrand: string
  isnewenergyValue?: number
}

export const keepsPlate = [
  { text: '是', value: '1' },
  { text: '否', value: '0' },
]
/**
 * Here 0 means yes, the reverse of `keepsPlate`. Other texts give `undefined`.
 */
const newEnergyCodes: Record<string, number> = { 是: 0, 否: 1 }

export const noPurchase = (): Purchase => ({
  ...noOldVehicle(),
  isKeepLicense: '',
  isKeepLicenseValue: '',
  powerTypeStr: '',
  powerType: '',
  buyCarType: '',
  carBrand: '',
})

/**
 * The names of the power fields cross over: the line's `powerType` is the text and its `powerStr`
 * the code, while the form keeps the code in `powerType`.
 */
export function purchaseOf(line: AssetLine): Purchase {
  // If neither choice matches, label and code stay blank, and `purchaseFault` asks for the choice
  // in a replacement.
  const keeps = keepsPlate.find(({ value }) => isSame(value, line.isKeepLicense))
  return {
    ...oldVehicleOf(line),
    isKeepLicense: keeps?.text ?? '',
    isKeepLicenseValue: keeps?.value ?? '',
    powerTypeStr: line.powerType ?? '',
    powerType: String(line.powerStr ?? ''),
    buyCarType: line.buyCarType ?? '',
    carBrand: line.carmodel ?? '',
    isnewenergyValue: newEnergyCodes[line.isnewenergy ?? ''],
  }
}

/**
 * Returns the first fault only, the old vehicle before the new one, or `undefined` if the row can
 * be sent.
 */
export function purchaseFault(row: Purchase, kind: string): Fault | undefined {
  if (kind === orderStatus.replacement) {
    if (oldVehicleFault(row)) return oldVehicleFault(row)
    if (!row.isKeepLicense) return ['请选择是否保留车牌！', '是否保留车牌']
  }
  if (!row.carBrand) return ['拟购车车辆品牌不能为空！', '拟购车车辆品牌']
  if (!row.powerType) return ['拟购车动力类型不能为空！', '拟购车动力类型']
  if (!row.buyCarType) return ['请选择拟购车车型！', '拟购车车型']
}

/**
 * The plate choice is written as its label, "是" or "否", although a stored line is read back by
 * code. For an addition the spread of `false` adds no fields.
 */
export const sentPurchase = (row: Purchase, kind: string): SentAssetLine => ({
  fromWhere: fromWhere.purchase,
  carId: row.carId || undefined,
  did: row.did,
  orderstatus: kind,
  ...(kind === orderStatus.replacement && {
    assetCardNumber: row.assetCardNum,
    isKeepLicense: row.isKeepLicense,
    oldCarNature: row.oldCarNature,
  }),
  carUnitId: row.carUnitId,
  carBrand: row.carBrand,
  powerType: row.powerType,
  buyCarType: row.buyCarType,
  isnewenergy: row.isnewenergyValue,
})
