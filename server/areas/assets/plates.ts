import type {
  PlateApplication,
  PlatePictures,
  PlateRow,
  PlateVehicle,
} from '../../../src/features/assets/plates/records.ts'
import type { Registration } from '../../../src/features/older-assets/plates/records.ts'
import { checkOnce } from '../../core/approvals.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { type Call, type Fields, type Received, withCode0, withCode200 } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import { includes, page } from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { whoMaySee, withAccess, withPermission } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { card } from '../fleet/index.ts'
import * as shared from './applications.ts'
import { progressTexts } from './codes.ts'
import { assignPlate } from './outcomes.ts'
import type { AttachmentReference } from '../../../src/kit/asking/uploads.ts'
import type { Code } from '../../../src/outside/backend.ts'

export interface Plate extends shared.Item {
  carId: string
  /** The vehicle's data at the time of filing. */
  vehicle: Pick<PlateRow, 'oldcarno' | 'oldcarnocolor' | 'carvin' | 'brandid' | 'displacement' | 'carModel'>
  pictures: PlatePictures
  letter?: AttachmentReference
  /** Set when the application is confirmed. */
  newPlate?: string
  /** The handler's entries; only the older screens ask for them. */
  registration?: Registration
}

export const plates = withAccess(defineTable<Plate>('plates', 'id'), '申请', shared.byApplication)

export const plating = shared.defineBusiness({
  name: '车辆上牌申请',
  prefix: 'SP',
  records: plates,
  count: 'plateApproval',
  asksFor: '上牌',
  functions: { apply: '车辆上牌申请', approve: '车牌上牌审批', query: '车牌管理查询' },
  vehicleOf: ({ carId }) => carId,
  asks: ({ vehicle, pictures }) => ({
    原车牌: vehicle.oldcarno,
    购车发票: [pictures.oriInvoiceUrl, pictures.copy0fInvoiceUrl],
    行驶证: pictures.dlicensePicUrl,
  }),
  confirmed(platform, plate) {
    const newPlate = assignPlate(platform, plate.carId, plate.registration?.NewCarNo)
    plates(platform).change(plate.id, { newPlate })
  },
})

interface ReplyLetter {
  applyDetailId: Code
  replyUrl: string
  replyName: string
}

export function servePlates(platform: Platform) {
  const { post } = platform

  post<PlateApplication>(
    '/api/plateManager/apply',
    withPermission(plating.functions.apply),
    ({ body, user }) => void filePlates(platform, user, body),
    withCode200,
  )
  post(
    '/api/plateManager/update',
    whoMaySee(plates, 'applyDetailId'),
    ({ body, user }: Call<PlateApplication>, former) => {
      const changes = () => vehicleForPlate(platform, user, body.orviCarnoApplydetailList?.[0] ?? {}, former)
      shared.applyAgain(
        platform,
        user,
        plating,
        former,
        { phone: body.contacttel, letters: body.multifiles },
        changes,
      )
    },
    withCode200,
  )
  post('/api/plateManager/queryApproval', withPermission(plating.functions.approve), ({ body, user }) =>
    list(platform, user, 'waiting', body),
  )
  post('/api/plateManager/query', withPermission(plating.functions.query), ({ body, user }) =>
    list(platform, user, 'all', body),
  )

  post<ReplyLetter>(
    '/api/plateManager/uploadReplyLetter',
    whoMaySee(plates, 'applyDetailId'),
    ({ body, user }) => attachLetter(platform, user, body),
    withCode0,
  )
  post(
    '/api/plateManager/buyOrHandle/complete',
    whoMaySee(plates, 'data.bizid'),
    ({ body: { data }, user }: Call<shared.Completing>, plate) => shared.decide(platform, user, plate, data!),
    withCode200,
  )
  post(
    '/api/plateManager/buyOrHandle/undo',
    whoMaySee(plates, 'data.bizid'),
    ({ user }, plate) => shared.withdraw(platform, user, plate),
    withCode200,
  )
}

type Filed = Received<
  Pick<PlateApplication, 'contactname' | 'contacttel' | 'multifiles'> & {
    orviCarnoApplydetailList: Partial<PlateVehicle>[]
  }
>

export function filePlates(platform: Platform, user: User, sent: Filed) {
  const head = { contact: sent.contactname, phone: sent.contacttel, letters: sent.multifiles ?? [] }
  const own = (sent.orviCarnoApplydetailList ?? []).map((vehicle) => vehicleForPlate(platform, user, vehicle))
  return shared.apply(platform, user, plating, head, own)
}

export function attachLetter(
  platform: Platform,
  user: User,
  { applyDetailId, replyUrl, replyName }: ReplyLetter,
) {
  shared.confirmationOf(platform, user, plates(platform).get(applyDetailId))
  if (!replyUrl) throw new Refusal('请上传批复函')
  plates(platform).change(applyDetailId, { letter: { annexurl: replyUrl, annexname: replyName } })
}

/** Checks the vehicle, and returns the fields to store. Missing fields keep their former values. */
export function vehicleForPlate(
  platform: WithTables,
  user: User,
  sent: Partial<PlateVehicle>,
  former?: Plate,
): shared.Own<Plate> {
  const vehicle = card(platform, shared.ownVehicle(platform, user, sent.oldcarid ?? former?.carId))
  checkOnce(platform, '上牌', vehicle.carId, vehicle.carNo)
  const pictures = { ...former?.pictures }
  for (const path of ['oriInvoiceUrl', 'copy0fInvoiceUrl', 'dlicensePicUrl'] as const) {
    if (sent[path]) Object.assign(pictures, { [path]: sent[path], [`${path}Name`]: sent[`${path}Name`] })
    if (!pictures[path]) throw new Refusal('请上传发票和行驶证的图片')
  }
  return {
    carId: vehicle.carId,
    vehicle: {
      oldcarno: vehicle.carNo,
      oldcarnocolor: vehicle.platecolorStr,
      carvin: vehicle.vin,
      brandid: vehicle.comsolidversion,
      displacement: vehicle.carowner,
      carModel: vehicle.tCarModelId,
    },
    pictures,
  }
}

function list(platform: WithTables, user: User, listing: shared.Listing, body: Fields) {
  const query = Object.fromEntries(Object.entries(body).map(([name, value]) => [name, String(value ?? '')]))
  const found = shared.find(platform, user, plating, listing, query, {
    applyid: ({ number }, text) => includes(number, text),
    brandid: ({ vehicle }, text) => includes(vehicle.brandid, text),
    carvin: ({ vehicle }, text) => includes(vehicle.carvin, text),
    groupid: shared.filedIn(platform),
    approveStatus: ({ stage }, code) => stage === code,
    operationStatus: ({ progress }, code) => progress === code,
    applyStartTime: shared.filedSince,
    applyEndTime: shared.filedUntil,
  })
  const data = page(found, query.pageNum, query.pageSize, 1).map((plate): PlateRow => ({
    ...plate.vehicle,
    ...plate.pictures,
    carmodel: plate.vehicle.carModel,
    applyid: plate.number,
    applyDetailId: plate.id,
    applyuserid: plate.applicantId,
    newcarno: plate.newPlate,
    groupid: plate.orgId,
    groupname: plate.orgName,
    contactname: plate.contact,
    contacttel: plate.phone,
    multifiles: plate.letters,
    createtime: plate.filed,
    approveStatus: labelOf('applicationStages', plate.stage) || progressTexts[plate.progress],
    operationStatus: progressTexts[plate.progress],
    checkUndo: shared.mayWithdraw(platform, user, plate) ? '1' : '0',
    taskDTO: plate.task,
  }))
  return { data, totalSize: found.length }
}
