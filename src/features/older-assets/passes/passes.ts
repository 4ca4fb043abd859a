/*
 * Holds the rules of a pass application: the empty form, the check of its input, the lines for
 * display and the buttons for each user. `newApplication` builds the form, and `applicationFault`
 * checks it with the help of `headFields`. For applications that were read, `passOffers` compares
 * the type of the user with the stage. `stages`, `levels` and the user types are tied together by
 * position, so their entries can't be reordered on their own.
 */
import type { Fault } from '@/kit/asking/faults'
import type { Choice } from '@/kit/reading/dictionary'
import { type Lines, phoneLine } from '@/kit/showing/lines'
import type { Code } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import {
  type OlderPassHead,
  type OlderPassRecord,
  type OlderPassRow,
  type OlderPassVehicle,
  type OlderSelectableVehicle,
  passStages,
} from './records'

/**
 * The fields that remain after these exclusions are plain strings, so `applicationFault` can trim
 * each of them.
 */
type Text = Exclude<keyof OlderPassHead, 'CarPassDetailList' | `Apply${string}` | `Group${string}`>

/** Text fields of an application. `word` is the name in errors; fields without `word` aren't checked. */
export const headFields: [name: Text, label: string, length: number, word?: string][] = [
  ['LeaderName', '分管领导：', 10, '分管领导'],
  ['ContactName', '联系人：', 20],
  ['ContactTel', '联系人手机号：', 13],
  ['AdministrativePerson', '行政负责人：', 10, '行政负责人'],
  ['AdministrativeJob', '职务：', 10, '行政负责人职务'],
  ['AdministrativeTel', '行政负责人手机号：', 13, '行政负责人手机号'],
  ['AdministrativePostcode', '邮编：', 6, '邮编'],
  ['ChargePerson', '车管负责人：', 10, '车管负责人'],
  ['ChargeJob', '职务：', 10, '车管负责人职务'],
  ['ChargeTel', '车管负责人手机号：', 13, '车管负责人手机号'],
  ['ChargeFax', '传真：', 13],
]
/**
 * Goes by the field's name, so a new numeric field needs one of these three parts in its name.
 */
export const isNumber = (name: Text) => /Tel|Postcode|Fax/.test(name)

/**
 * A function instead of a constant, so that each row of the form gets an object of its own.
 */
export const noOlderPassVehicle = (): OlderPassVehicle => ({
  CarOwner: '',
  CarNo: '',
  CarId: '',
  CarUserAndJob: '',
  BrandId: '',
  CarModelId: '',
  Displacement: '1.0',
})

/**
 * The fields stand in the order of `OlderPassHead`, because `JSON.stringify` keeps the order in
 * which they were created and the server expects it.
 */
export const newApplication = (): OlderPassHead => ({
  AdministrativeJob: '',
  AdministrativePerson: '',
  AdministrativePostcode: '',
  AdministrativeTel: '',
  ApplyFormFile: '',
  ApplyLetterFile: '',
  ApplyRemark: '',
  CarPassDetailList: [noOlderPassVehicle()],
  ChargeFax: '',
  ChargeJob: '',
  ChargePerson: '',
  ChargeTel: '',
  ContactName: persistent.read('name'),
  ContactTel: persistent.read('mobile'),
  GroupId: persistent.read('unitId'),
  GroupName: persistent.read('unitName'),
  LeaderName: '',
})

/**
 * Returns only the first fault: the message, the label of the field and, where a label occurs more
 * than once, which of these fields is meant, counted from 0.
 */
export function applicationFault(form: OlderPassHead): Fault | undefined {
  if (!form.ApplyFormFile) return ['请上传申领表', '申领表']
  if (!form.ApplyLetterFile) return ['请上传申请函', '申请函']
  for (const [index, [name, label, , word]] of headFields.entries()) {
    if (!word) continue
    // Two fields have the label 职务：. For `ChargeJob`, one earlier field matches, so its place is
    // 1.
    const place = headFields.slice(0, index).filter(([, other]) => other === label).length
    if (!form[name].trim()) return [`请填写${word}`, label, place]
    // Requires exactly 11 digits, the first of them 1. The text isn't trimmed here, so a space at
    // either end is a fault too.
    if (word.endsWith('手机号') && !/^1\d{10}$/.test(form[name])) return [`${word}格式不正确！`, label, place]
  }
  if (!form.ApplyRemark.trim()) return ['请填写申请事由', '申请事由：']
  // For vehicles, the index of the row serves as the place.
  for (const [row, { CarNo, CarOwner, CarUserAndJob }] of form.CarPassDetailList.entries()) {
    if (!CarNo) return ['请选择车辆信息', '车牌号：', row]
    if (!CarOwner.trim()) return ['请填写车辆所有人', '车辆所有人：', row]
    if (!CarUserAndJob.trim()) return ['请填写车辆使用人及其职务', '使用人及职务：', row]
  }
}

/** 1.0 to 10.0 litres, or "其他". */
export const displacements: Choice[] = [
  ...Array.from({ length: 91 }, (_, step) => (1 + step / 10).toFixed(1)),
  '其他',
].map((text) => ({ text, value: text }))

/**
 * A missing or empty displacement becomes `1.0`, the same default as in `noOlderPassVehicle`.
 */
export const displacementOf = ({ carLen, carDisplacement }: OlderSelectableVehicle) =>
  Number(carLen) === 1 ? '其他' : String(carDisplacement || '1.0')

export const olderPassFacts = (row: OlderPassRow): Lines => [
  ['车辆所有人', row.carOwner],
  ['使用人及职务', row.carUserAndJob],
  ['品牌型号', row.carBrand],
  ['车辆类型', row.carModelName],
  ['排气量', row.displacement],
]

/** Only a row of the type "变更" has no plate. */
export const leadOf = ({ carNo }: OlderPassRow): Lines => [carNo ? ['车牌号', carNo] : ['申请类型', '变更']]

export const passHead = (pass: Partial<OlderPassRecord>): Lines => [
  ['申请单位', pass.groupName],
  ['申请事由', pass.applyRemark],
  ['申请时间', pass.createTime],
  ['分管领导', pass.leaderName],
  ['联系人', pass.contactName],
  phoneLine('联系人手机号', pass.contactTel),
  ['行政负责人', pass.administrativePerson],
  ['职务', pass.administrativeJob],
  phoneLine('行政负责人手机号', pass.administrativeTel),
  ['邮编', pass.administrativePostcode],
  ['车管负责人', pass.chargePerson],
  ['职务', pass.chargeJob],
  phoneLine('车管负责人手机号', pass.chargeTel),
  ['传真', pass.chargeFax],
]

export const stages: Choice[] = passStages.map((text, value) => ({ text, value: String(value) }))

/**
 * The order matters: the index plus 1 is the user type of the level. The second entries are the
 * beginnings of field names, such as `ministerApproveOpinion`.
 */
export const levels = [
  ['处理人员审批', 'ministerApprove'],
  ['副处长审批', 'deputyDirectorApprove'],
  ['处长审批', 'directorApprove'],
] as const

/** Returns the opinion of the highest level that has decided. */
export const lastOpinionOn = (pass: OlderPassRecord) =>
  levels.map(([, level]) => pass[`${level}Opinion`]).findLast((opinion) => opinion)

/** Returns which buttons a user of this type gets. The server checks the rights again. */
export function passOffers(userType: Code | undefined, unit: string, row?: OlderPassRow) {
  // `Number('')` would be 0, which stands for an applicant or the first stage. `NaN` equals
  // nothing, so a missing code matches no user type and no stage.
  const [user, flow, mark] = [userType, row?.flowStatus, row?.operationStatus].map((code) =>
    code === undefined || code === '' ? NaN : Number(code),
  ) as [number, number, number]
  const isLevel = user >= 1 && user <= levels.length
  // Compared as text, so that 7 matches '7'. An empty unit owns no row.
  const isOwn = unit !== '' && String(row?.groupId) === unit
  // While `operationStatus` is 0, `flowStatus` counts the approvals so far: at 1, level 2 decides
  // and level 1 can still revoke; at 3, level 1 confirms and level 3 can still revoke. With
  // another `operationStatus`, the level whose number equals `flowStatus` decides, so at 1 it is
  // the turn of level 1.
  return {
    correct: user === 0 && isOwn && flow === 0 && mark !== 2,
    revoke: isLevel && flow === user && mark === 0,
    remove: isOwn,
    decide: isLevel && (mark === 0 ? flow === user - 1 : flow === user),
    confirm: user === 1 && flow === 3 && mark === 0,
  }
}
