import type {
  PassHead,
  PassList,
  PassLogEntry,
  PassRecord,
  PassRow,
  PassVehicle,
  SelectableVehicle,
} from '../../../../src/features/older-assets/passes/records.ts'
import { discard, takeBack } from '../../../core/approvals.ts'
import { store } from '../../../core/files.ts'
import type { Platform } from '../../../core/platform.ts'
import { includes, page, type Query } from '../../../core/queries.ts'
import { defineTable, type Holder } from '../../../core/records.ts'
import { Refusal } from '../../../core/refusal.ts'
import { permit, type User } from '../../../core/users.ts'
import { card, findVehicles } from '../../fleet/index.ts'
import { vehicles } from '../../fleet/vehicles.ts'
import * as shared from '../applications.ts'
import { progressTexts, stage } from '../codes.ts'
import { freePassNo } from '../outcomes.ts'
import { confirmPass, filePasses, type Pass, passes, passing, submit, written } from '../passes.ts'
import { decisionAt, levelOf, standing, stepsOf, taskSeen } from './flow.ts'

/** Where a vehicle stands, by the number of levels that have passed it. */
const passStages = ['待处理人员审批', '待副处审批', '待处长审批', '待确认', '已确认']

/** The people in charge, whom only the older form asks for. */
type People = { number: string } & Partial<Omit<PassRecord, 'applyDetailList'>>
const people = defineTable<People>('peopleInCharge', 'number')

/** The older way to the same applications for passes. */
export function serveOlderPasses(platform: Platform) {
  const { page: answer } = platform
  const pass = (id: unknown) => passes(platform).get(id)
  const entry = (user: User, id: unknown) => {
    const found = shared.entry(platform, pass(id))
    shared.checkReads(platform, user, found)
    return found
  }
  const own = (user: User, id: unknown) => {
    permit(user, passing.functions.apply)
    if (pass(id).orgId !== user.unitId) throw new Refusal('只能修改本单位的申请', 403)
    return pass(id)
  }

  for (const path of ['CarPass/UploadFile', 'CarPass/UploadCarDlicensePicFile']) {
    platform.post(`/${path}`, (call) => ({ msg: '1', path: store(platform, call).path }))
  }

  answer('CarPass/AddCarPassApply', ({ body, user }) => {
    const head: PassHead = JSON.parse(body.dataJson)
    const vehicles = head.CarPassDetailList ?? []
    const filed = filePasses(platform, user, {
      liaisonman: head.ContactName,
      liaisonphone: head.ContactTel,
      multifiles: [
        { annexurl: head.ApplyLetterFile, annexname: '申请函' },
        { annexurl: head.ApplyFormFile, annexname: '申领表' },
      ].filter(({ annexurl }) => annexurl),
      carlist: vehicles.map(({ CarId, CarUserAndJob }) => ({ carid: CarId, caruser: CarUserAndJob })),
    })
    filed.forEach((pass, row) => passes(platform).change(pass.id, told(pass, vehicles[row])))
    people(platform).add({
      number: filed[0].number,
      leaderName: head.LeaderName,
      administrativePerson: head.AdministrativePerson,
      administrativeJob: head.AdministrativeJob,
      administrativeTel: head.AdministrativeTel,
      administrativePostcode: head.AdministrativePostcode,
      chargePerson: head.ChargePerson,
      chargeJob: head.ChargeJob,
      chargeTel: head.ChargeTel,
      chargeFax: head.ChargeFax,
      applyRemark: head.ApplyRemark,
    })
    return {}
  })

  answer('CarPass/GetCarList.aspx', ({ body, user }) => ({
    dataList: findVehicles(platform, user, { orgId: user.unitId, carNo: body.CarNo }).map((vehicle) => {
      const { carId, carNo, orgName, tcarModelIdStr, tCarModelId, vin, comsolidversion, carowner } = card(
        platform,
        vehicle,
      )
      return {
        ...{ carId, carNo, carGroupName: orgName, carModelName: tcarModelIdStr, carModelId: tCarModelId },
        ...{ carVin: vin, carBrand: comsolidversion, carDisplacement: carowner },
        carLen: Number(!parseFloat(carowner)),
        carDlicensePic: vehicle.dlicensePic,
      } satisfies SelectableVehicle
    }),
  }))
  answer('CarPass/UpdateCarDlicensePic.aspx', ({ body, user }) => {
    if (!body.DlicensePicPath) throw new Refusal('请上传照片')
    const { carId } = shared.ownVehicle(platform, user, body.CarId)
    vehicles(platform).change(carId, { dlicensePic: body.DlicensePicPath })
    return {}
  })

  answer('CarPass/GetApplyUserInfo.aspx', ({ user }) => ({ UserType: levelOf(user) }))
  answer('CarPass/GetCarPassApplyList.aspx', ({ body, user }) => list(platform, user, body))
  answer('CarPass/GetCarPassApplyById', ({ body, user }) => ({
    data: read(platform, user, entry(user, body.ApplyDetailId)),
  }))
  answer('CarPass/GetCarDetailLogList.aspx', ({ body, user }) => ({
    dataList: stepsOf(platform, entry(user, body.ApplyDetailId)).map(
      ({ node, line, endTime, by, comment = '' }): PassLogEntry => ({
        OperationStatus: line ?? comment,
        CreateTime: endTime!,
        OperationRemark: node,
        CreateUserName: by.name,
        ApplyOpinion: line ? comment : '',
      }),
    ),
  }))

  answer('CarPass/UpdateCarDetail.aspx', ({ body, user }) => {
    const former = own(user, body.ApplyDetailId)
    const changes = () => {
      const own = written(platform, user, { carid: body.CarId, caruser: body.CarUserAndJob })
      return { ...own, ...told(own, body) }
    }
    if (former.stage === stage.handling) passes(platform).change(former.id, changes())
    else shared.applyAgain(platform, user, former, {}, changes)
    return {}
  })
  answer('CarPass/DeleteCarDetailWithSoftDel.aspx', ({ body, user }) => {
    const deleted = own(user, body.ApplyDetailId)
    if (deleted.stage === stage.approved) throw new Refusal('通行证已发放，申请不能删除', 409)
    discard(platform, user, deleted)
    return {}
  })

  answer('CarPass/CarPassApplyRevoke.aspx', ({ body, user }) => {
    taskSeen(platform, pass(body.ApplyDetailId), body.FlowStatus)
    takeBack(platform, user, pass(body.ApplyDetailId))
    return {}
  })
  answer('CarPass/CarPassApplyApprove.aspx', ({ body, user }) => {
    const { taskId } = taskSeen(platform, pass(body.ApplyDetailId), body.FlowStatus)
    const todo = body.IsAgreed === 'true' ? 'submit' : 'back'
    submit(platform, user, { bizid: body.ApplyDetailId, taskId, comment: body.Applyopinion, todo })
    return {}
  })
  answer('CarPass/CarPassApplyComfirm.aspx', ({ body, user }) => {
    taskSeen(platform, pass(body.ApplyDetailId), body.FlowStatus)
    confirmPass(platform, user, body.ApplyDetailId, freePassNo(platform))
    return {}
  })
}

/** What the older form asks about a vehicle, where the newer one goes by its card. */
const told = ({ vehicle }: Pick<Pass, 'vehicle'>, sent: Partial<PassVehicle>): Partial<Pass> => ({
  owner: sent.CarOwner,
  vehicle: vehicle && { ...vehicle, discharge: sent.Displacement ?? '' },
})

/** A day comes without its zeros: 2021-3-5. */
const whole = (day = '') => day.replace(/-(\d)(?!\d)/g, '-0$1')

function list(platform: Holder, user: User, body: Query): PassList {
  const found = shared.find(
    platform,
    user,
    passing,
    'all',
    { ...body, StartTime: whole(body.StartTime), EndTime: whole(body.EndTime) },
    {
      SearchCarNo: ({ vehicle }, text) => includes(vehicle?.carno, text),
      SearchDetailId: ({ id }, text) => includes(id, text),
      SearchGroupId: shared.filedIn(platform),
      StartTime: shared.filedSince,
      EndTime: shared.filedUntil,
      SearchViewStatus: (pass, code) =>
        rowOf(user, pass).statusRemark === (passStages[Number(code)] ?? returned),
    },
  )
  return {
    pageIndex: Math.ceil(found.length / (Number(body.PageSize) || 10)),
    userType: levelOf(user),
    currentUserGroupId: user.unitId,
    dataList: page(found, body.PageIndex, body.PageSize).map((pass) => rowOf(user, pass)),
  }
}

const returned = '已退回'

function rowOf(user: User, pass: shared.Entry<Pass>): PassRow {
  const { vehicle } = pass
  const stands = standing(user, pass)
  return {
    applyDetailId: pass.id,
    groupId: pass.orgId,
    carOwner: pass.owner ?? vehicle?.unitName ?? pass.orgName,
    carNo: vehicle?.carno ?? '',
    carId: vehicle?.carid ?? '',
    carUserAndJob: vehicle?.caruser ?? '',
    carBrand: vehicle?.brand ?? '',
    carModelId: '',
    carModelName: vehicle?.cartype,
    displacement: vehicle?.discharge ?? '',
    statusRemark: !stands.operationStatus
      ? passStages[stands.flowStatus]
      : pass.stage === stage.returned
        ? returned
        : progressTexts[pass.progress],
    createTime: pass.filed,
    ...stands,
  }
}

/** The whole application, with what was decided on the opened vehicle. */
function read(platform: Platform, user: User, pass: shared.Entry<Pass>): PassRecord {
  const steps = stepsOf(platform, pass)
  const decided = (level: 'minister' | 'deputyDirector' | 'director', node: string) => {
    const { line, comment } = decisionAt(steps, node, passing.approval.start) ?? {}
    return { [`${level}ApproveOperationStatus`]: line, [`${level}ApproveOpinion`]: comment }
  }
  return {
    ...people(platform).find(pass.number),
    groupName: pass.orgName,
    contactName: pass.contact,
    contactTel: pass.phone,
    applyLetterFile: pass.letters[0]?.annexurl,
    applyFormFile: pass.letters[1]?.annexurl,
    applyDetailId: pass.id,
    createTime: pass.filed,
    applyDetailList: passes(platform)
      .by('number', pass.number)
      .map((item) => rowOf(user, shared.entry(platform, item))),
    ...decided('minister', '业务处理'),
    ...decided('deputyDirector', '业务审核'),
    ...decided('director', '业务审批'),
  }
}
