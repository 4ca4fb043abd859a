/*
 * Describes plate applications to the shared application screens and prepares their rows and
 * forms. `plates` holds the fixed description, and `usePlates` wraps its lists so that each loaded
 * row gains display texts. The cards and `plateFormOf` read those texts, so they need rows that
 * came through `usePlates`. For filing, `platePicking` fills a vehicle from the picked record, and
 * `vehiclesFault` checks the pictures.
 */
import type { Business, List } from '@/features/applications/business'
import { type Form, rowFault } from '@/features/applications/form'
import type { Picking } from '@/features/applications/picking'
import type { Fault } from '@/kit/asking/faults'
import { publicFun } from '@/kit/publicFun'
import { useDictionary } from '@/kit/reading/dictionary'
import type { Lines } from '@/kit/showing/lines'
import { mapBody } from '@/outside/backend'
import { plateLists } from './api'
import type { PlateRow, PlateVehicle } from './records'

export const plateFacts = (row: PlateRow): Lines => [
  ['新车牌号', row.newcarno],
  ['车辆品牌', row.brandid],
  ['车辆类型', row.carModelStr],
  ['原车牌颜色', row.oldcarnocolor],
  ['排气量', row.displacement],
  ['车架号', row.carvin],
]

export const plates: Business<PlateRow> = {
  screens: {
    waiting: 'carPlateApprovalDetail',
    all: 'carPlateApprovalDetail',
    returned: 'carPlateApprovalEdit',
  },
  lists: plateLists,
  // `id` identifies the single vehicle, whereas `number` is that of the application. Vehicles that
  // were filed together share the number but not the id.
  standing: (row) => ({
    id: row.applyDetailId,
    applicant: row.applyuserid,
    number: row.applyid,
    task: row.taskDTO,
    stage: row.approveStatus,
    progress: row.operationStatus,
  }),
  card: (row) => ({
    lead: [['原车牌', row.oldcarno]],
    lines: [
      ['申请单位', row.groupname],
      ['申请时间', row.createtimeShort],
      ...plateFacts(row),
      ['联系人', row.contactname],
      ['联系电话', row.contacttel],
    ],
  }),
}

export const platePicking: Picking<PlateVehicle> = {
  plate: 'carNo',
  // The plate is stored twice: `oldcarno` is part of each vehicle, while `carNo` is present only
  // after a pick.
  fields: ({ carNo, carId, comsolidversion, vin }) => ({
    carNo,
    oldcarno: carNo,
    oldcarid: carId,
    brandid: comsolidversion,
    carvin: vin,
  }),
  fromCard: (card) => ({
    carmodel: card.tcarModelIdStr,
    carmodelid: card.tCarModelId,
    oldcarnocolor: card.platecolorStr,
    displacement: card.carowner,
  }),
}

/** Adds the label of the vehicle type and a formatted time to each row. */
export function usePlates(): Business<PlateRow> {
  const types = useDictionary('vehicleTypes')
  const worded = (row: PlateRow): PlateRow => ({
    ...row,
    createtimeShort: publicFun.formatTimeShort(row.createtime),
    multifiles: row.multifiles ?? [],
    // A getter, because the dictionary may arrive after the rows.
    get carModelStr() {
      // Spreading a row runs this getter once and stores its result as a plain value. A copy made
      // before the dictionary has arrived therefore does not receive the label later.
      return row.carModel ? types.text(row.carModel) : undefined
    },
  })
  // Keeps the signature of the wrapped list, so that the result can take its place in `lists`. A
  // page without `rows` stays without them.
  const withTexts =
    (list: List<PlateRow>): List<PlateRow> =>
    (...asked) =>
      mapBody(list(...asked), (page) => ({ ...page, rows: page.rows?.map(worded) }))
  // Replaces only the lists. Screens, standing and card stay those of `plates`.
  return { ...plates, lists: { waiting: withTexts(plateLists.waiting), all: withTexts(plateLists.all) } }
}

/**
 * The order decides which missing picture is reported first. `as const` keeps the paths as literal
 * types, so that they can index a vehicle.
 */
export const platePictures = [
  ['购置发票原件', 'oriInvoiceUrl'],
  ['购置发票复印件', 'copy0fInvoiceUrl'],
  ['行驶证复印件', 'dlicensePicUrl'],
] as const

export const noPlateVehicle = (): PlateVehicle => ({
  oldcarno: '',
  oldcarnocolor: '',
  carvin: '',
  brandid: '',
  carmodelid: '',
  displacement: '',
})

/** In a resubmission, `undefined` stands for an unchanged picture, and an empty string for a removed one. */
export function vehiclesFault(
  form: Form<PlateVehicle>,
  isMissing: (path?: string) => boolean,
): Fault | undefined {
  if (!form.vehicles.length) return ['请添加车辆信息！', '车辆信息']
  return rowFault(form, (vehicle, row) => {
    // Finds the first missing picture. If none is missing, the empty array leaves `name`
    // undefined, and the row has no fault. If the second vehicle lacks just `dlicensePicUrl`,
    // `row` is 1 and the message names row 2 and "行驶证复印件".
    const [name] = platePictures.find(([, path]) => isMissing(vehicle[path])) ?? []
    return name && [`请上传车辆信息表中，第${row + 1}行的${name}图片！`, name]
  })
}

export const plateFilingTexts = { done: '申请提交成功' }

/** Fills the form from a returned application. Omits `carNo`, so that the user can pick the vehicle again. */
export const plateFormOf = (row?: PlateRow): Form<PlateVehicle> => ({
  orgId: row?.groupid ?? '',
  orgName: row?.groupname ?? '',
  contact: row?.contactname ?? '',
  phone: row?.contacttel ?? '',
  kind: '',
  vehicles: row
    ? [
        {
          oldcarno: row.oldcarno,
          oldcarnocolor: row.oldcarnocolor,
          carvin: row.carvin,
          brandid: row.brandid,
          carmodelid: row.carmodel,
          carmodel: row.carModelStr,
          displacement: row.displacement,
        },
      ]
    : [],
  letters: [],
})
