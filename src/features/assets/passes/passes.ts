/*
 * Describes pass applications to the shared application screens: the labels, cards, states and
 * lists of `passes`, and the rules for picking a vehicle. For editing, `passFormOf` turns a row
 * into a form, with `passKind` settling the kind and `vehiclesFor` deciding from it whether the
 * form has a vehicle. A new application has one vehicle row, a change has none.
 */
import type { Business } from '@/features/applications/business'
import type { Form } from '@/features/applications/form'
import type { Picking } from '@/features/applications/picking'
import type { Lines } from '@/kit/showing/lines'
import { type Code, isSame } from '@/outside/backend'
import { passLists } from './api'
import { applyType, type PassRow, type PassVehicle } from './records'

export const passKinds: Record<string, string> = { [applyType.new]: '新增', [applyType.change]: '变更' }
/**
 * A code that does not match `change`, such as a missing one, becomes `new`, so the result is one
 * of the two string constants.
 */
export const passKind = (code?: Code) => (isSame(code, applyType.change) ? applyType.change : applyType.new)

export const passFacts = (row: PassRow): Lines => [
  ['使用人及职务', row.caruser],
  ['品牌型号', row.brand],
  ['车辆类型', row.cartype],
  ['车辆所属单位', row.unitName],
]

export const passes: Business<PassRow> = {
  screens: {
    waiting: 'carPassportApprovalDetail',
    all: 'carPassportApprovalDetail',
    returned: 'carPassportApprovalEdit',
  },
  lists: passLists,
  // The row's `id` serves both as the record id and as the application number. The stage and the
  // progress are taken over as they are, since the row already contains their labels.
  standing: ({ id, taskDTO, state, lcstate, applyuserid }) => ({
    id,
    applicant: applyuserid,
    number: id,
    task: taskDTO,
    stage: state,
    progress: lcstate,
  }),
  // The application type appears once. A row with a plate shows it among the lines, and a row
  // without a plate, such as one of a change, shows it in the lead instead.
  card: (row) => ({
    lead: [
      ['车牌号', row.carno],
      ['申请类型', !row.carno && row.applytypename],
    ],
    lines: [
      ['通行证号', row.txcard],
      ['申请单位', row.groupname],
      ['申请类型', Boolean(row.carno) && row.applytypename],
      ['申请时间', row.applydate],
      ...passFacts(row),
    ],
  }),
}

export const passPicking: Picking<PassVehicle> = {
  plate: 'carno',
  fields: ({ carNo, carId }) => ({ carno: carNo, carid: carId }),
  fromCard: (card) => ({
    brand: card.comsolidversion,
    cartype: card.tcarModelIdStr,
    discharge: card.carowner,
    unitName: card.unitName,
  }),
}

export const noPassVehicle = (): PassVehicle => ({
  carno: '',
  unitName: '',
  caruser: '',
  brand: '',
  discharge: '',
})

/** Only an application for new passes names vehicles. */
export const vehiclesFor = (kind: string, vehicle = noPassVehicle()) =>
  kind === applyType.new ? [vehicle] : []

export const passFilingTexts = { done: '通行证提交成功', refused: '通行证提交失败' }

/**
 * Fills the form from a returned application. Its row has no ids of unit and vehicle, which the server keeps.
 * `letters` is empty, because the applicant has to upload the letters again.
 */
export function passFormOf(row?: PassRow): Form<PassVehicle> {
  const { carno = '', unitName = '', caruser = '', cartype, brand = '', discharge = '' } = row ?? {}
  // `applytype` may arrive as a number, but `vehiclesFor` compares with `===`. Without this
  // conversion, a numeric 0 would yield a form without its vehicle.
  const kind = passKind(row?.applytype)
  return {
    orgId: '',
    orgName: row?.groupname ?? '',
    contact: row?.liaisonman ?? '',
    phone: row?.liaisonphone ?? '',
    kind,
    vehicles: vehiclesFor(kind, { carno, unitName, caruser, cartype, brand, discharge }),
    letters: [],
  }
}
