/*
 * Translates the `CarPass` requests into operations of the shared pass module, and its records
 * back into the older field names. Passes stay in the shared table whichever form filed them; only
 * the people in charge have a table here, joined by the application's `number`. Rows report a
 * `flowStatus`, which comes back as `FlowStatus`: taking back, approving and confirming compare it
 * with the present stage before they act, so a list must be loaded first.
 */
import type {
  OlderPassHead,
  OlderPassRecord,
  OlderPassRow,
  OlderPassVehicle,
  OlderSelectableVehicle,
  PassList,
  PassLogEntry,
} from '../../../../src/features/older-assets/passes/records.ts'
import { correct, discard, takeBack } from '../../../core/approvals.ts'
import { requireUploaded, store } from '../../../core/files.ts'
import type { Platform } from '../../../core/platform.ts'
import { includes, page, type Query } from '../../../core/queries.ts'
import { defineTable, type WithTables } from '../../../core/records.ts'
import { Refusal } from '../../../core/refusal.ts'
import { everybody, staff, whoMayChange, whoMaySee, withPermission } from '../../../core/rights.ts'
import type { User } from '../../../core/users.ts'
import { card, findVehicles } from '../../fleet/index.ts'
import { vehicles } from '../../fleet/vehicles.ts'
import * as shared from '../applications.ts'
import { progressTexts, stage } from '../codes.ts'
import {
  confirmPass,
  filePasses,
  freePassNo,
  kindOf,
  named,
  type Pass,
  passes,
  passing,
  submit,
  vehicleForPass,
} from '../passes.ts'
import { decisionAt, levelOf, pathsOf, requireCurrentTask, standing, stepsOf } from './flow.ts'

/** Status labels, indexed by `flowStatus`. */
const passStages = ['待处理人员审批', '待副处审批', '待处长审批', '待确认', '已确认']

/**
 * The labels are stored with the attachments and serve as keys: `read` finds the form by
 * `papers.form`, so with another text here, forms filed earlier would count as letters.
 */
const papers = { letter: '申请函', form: '申领表' }

/** The fields that only the older form has: the people in charge and the reason. */
type People = { number: string } & Partial<Omit<OlderPassRecord, 'applyDetailList'>>
const people = defineTable<People>('peopleInCharge', 'number')

/** The older interface to the pass applications of `../passes.ts`. */
export function serveOlderPasses(platform: Platform) {
  const { postForm } = platform
  for (const path of ['CarPass/UploadFile', 'CarPass/UploadCarDlicensePicFile']) {
    platform.post(`/${path}`, staff, (call) => ({ msg: '1', path: store(platform, call).path }))
  }

  postForm('CarPass/AddCarPassApply', withPermission(passing.functions.apply), ({ body, user }) => {
    const head: OlderPassHead = JSON.parse(body.dataJson || '{}')
    const vehicles = head.CarPassDetailList ?? []
    const filed = filePasses(platform, user, {
      liaisonman: head.ContactName,
      liaisonphone: head.ContactTel,
      multifiles: [
        { annexurl: head.ApplyLetterFile, annexname: papers.letter },
        { annexurl: head.ApplyFormFile, annexname: papers.form },
      ].filter(({ annexurl }) => annexurl),
      carlist: vehicles.map(({ CarId, CarUserAndJob }) => ({ carid: CarId, caruser: CarUserAndJob })),
    })
    // Matches by position: `filePasses` has to return the passes in the order of `carlist`, or
    // owner and displacement would go to the wrong vehicle.
    filed.forEach((pass, row) => passes(platform).change(pass.id, withOlderFields(pass, vehicles[row])))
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

  postForm('CarPass/GetCarList.aspx', withPermission(passing.functions.apply), ({ body, user }) => ({
    dataList: findVehicles(platform, user, { orgId: user.unitId, carNo: body.CarNo }).map((vehicle) => {
      const { carId, carNo, unitName, tcarModelIdStr, tCarModelId, vin, comsolidversion, carowner } = card(
        platform,
        vehicle,
      )
      // The displacement is taken from `carowner`. `carLen` is 1 if that doesn't start with a
      // number other than zero: `'2.0'` gives 0, while `''` and `'0'` give 1.
      return {
        carId,
        carNo,
        carGroupName: unitName,
        carModelName: tcarModelIdStr,
        carModelId: tCarModelId,
        carVin: vin,
        carBrand: comsolidversion,
        carDisplacement: carowner,
        carLen: Number(!parseFloat(carowner)),
        carDlicensePic: vehicle.dlicensePic,
      } satisfies OlderSelectableVehicle
    }),
  }))
  postForm(
    'CarPass/UpdateCarDlicensePic.aspx',
    whoMaySee(vehicles, 'CarId', passing.functions.apply),
    ({ body }, { carId }) => {
      // The check runs before `change`, so a refused path leaves the old photo in place.
      vehicles(platform).change(carId, { dlicensePic: requireUploaded(platform, body.DlicensePicPath) })
      return {}
    },
  )

  postForm('CarPass/GetApplyUserInfo.aspx', everybody, ({ user }) => ({ UserType: levelOf(user) }))
  postForm('CarPass/GetCarPassApplyList.aspx', withPermission(passing.functions.query), ({ body, user }) =>
    list(platform, user, body),
  )
  postForm('CarPass/GetCarPassApplyById', whoMaySee(passes, 'ApplyDetailId'), ({ user }, pass) => ({
    data: read(platform, user, shared.entry(platform, pass)),
  }))
  // Decisions and other steps share the same fields. With a `line`, that is the status and the
  // comment is the opinion; without one, the comment moves into the status and the opinion stays
  // empty. `endTime` is set because `stepsOf` drops open tasks.
  postForm('CarPass/GetCarDetailLogList.aspx', whoMaySee(passes, 'ApplyDetailId'), (_, pass) => ({
    dataList: stepsOf(platform, pass).map(({ node, line, endTime, by, comment = '' }): PassLogEntry => ({
      OperationStatus: line ?? comment,
      CreateTime: endTime!,
      OperationRemark: node,
      CreateUserName: by.name,
      ApplyOpinion: line ? comment : '',
    })),
  }))

  postForm(
    'CarPass/UpdateCarDetail.aspx',
    whoMayChange(passes, 'ApplyDetailId', passing.functions.apply),
    ({ body, user }, former) => {
      const changes = () => {
        const sent = { carid: body.CarId, caruser: body.CarUserAndJob }
        return withOlderFields(vehicleForPass(platform, user, sent, former), body)
      }
      // At `handling` no level has approved yet, so the waiting application is corrected.
      // Otherwise, as after a return, it is filed again, and `applyAgain` gets `changes` as a
      // function to call itself.
      if (former.stage === stage.handling) correct(platform, former, changes())
      else shared.applyAgain(platform, user, passing, former, {}, changes)
      return {}
    },
  )
  postForm(
    'CarPass/DeleteCarDetailWithSoftDel.aspx',
    whoMayChange(passes, 'ApplyDetailId', passing.functions.apply),
    ({ user }, deleted) => {
      // Has to come before `discard`: once approved, the vehicle carries the pass number, so its
      // application must stay.
      if (deleted.stage === stage.approved) throw new Refusal('通行证已发放，申请不能删除', 409)
      discard(platform, user, deleted)
      return {}
    },
  )

  postForm('CarPass/CarPassApplyRevoke.aspx', whoMaySee(passes, 'ApplyDetailId'), ({ body, user }, pass) => {
    // Returned, rejected and withdrawn passes are refused here too: their index in
    // `requireCurrentTask` is -1, while the list shows 0. Without `FlowStatus` the comparison is
    // with `NaN` and fails as well.
    requireCurrentTask(platform, pass, body.FlowStatus)
    // Seeing the pass is enough to get here; whether this user may take the step back is left to
    // `takeBack`.
    takeBack(platform, user, pass)
    return {}
  })
  postForm('CarPass/CarPassApplyApprove.aspx', whoMaySee(passes, 'ApplyDetailId'), ({ body, user }, pass) => {
    const { taskId } = requireCurrentTask(platform, pass, body.FlowStatus)
    // Only the text `'true'` agrees; a missing or other value sends the application back.
    const todo = body.IsAgreed === 'true' ? 'submit' : 'back'
    submit(platform, user, { bizid: pass.id, taskId, comment: body.Applyopinion, todo })
    return {}
  })
  postForm('CarPass/CarPassApplyComfirm.aspx', whoMaySee(passes, 'ApplyDetailId'), ({ body, user }, pass) => {
    requireCurrentTask(platform, pass, body.FlowStatus)
    confirmPass(platform, user, pass.id, freePassNo(platform))
    return {}
  })
}

/** Adds the owner and the displacement, which only the older form asks for. */
const withOlderFields = (
  { vehicle }: Pick<Pass, 'vehicle'>,
  sent: Partial<OlderPassVehicle>,
): Partial<Pass> => ({
  owner: sent.CarOwner,
  vehicle: vehicle && { ...vehicle, discharge: sent.Displacement ?? '' },
})

/** Pads a date: "2021-3-5" becomes "2021-03-05". */
const whole = (day = '') => day.replace(/-(\d)(?!\d)/g, '-0$1')

function list(platform: WithTables, user: User, body: Query): PassList {
  const found = shared.find(
    platform,
    user,
    passing,
    'all',
    { ...body, StartTime: whole(body.StartTime), EndTime: whole(body.EndTime) },
    {
      SearchCarNo: named(platform),
      SearchDetailId: ({ id }, text) => includes(id, text),
      SearchGroupId: shared.filedIn(platform),
      StartTime: shared.filedSince,
      EndTime: shared.filedUntil,
      // Compares labels, not codes: `'3'` becomes 待确认, and a code without a label, such as `'5'`,
      // asks for returned passes.
      SearchViewStatus: (pass, code) =>
        rowOf(user, pass).statusRemark === (passStages[Number(code)] ?? returned),
    },
  )
  // `pageIndex` carries the number of pages: 25 hits at 10 per page give 3, none give 0. A missing
  // or zero `PageSize` counts as 10.
  return {
    pageIndex: Math.ceil(found.length / (Number(body.PageSize) || 10)),
    userType: levelOf(user),
    currentUserGroupId: user.unitId,
    dataList: page(found, body.PageIndex, body.PageSize).map((pass) => rowOf(user, pass)),
  }
}

const returned = '已退回'

/**
 * An open or approved pass gets the label of its `flowStatus`, so review (1) shows 待副处审批.
 * Otherwise a returned one shows the same label to every viewer, and rejected or withdrawn ones
 * the label of their progress.
 */
function rowOf(user: User, pass: shared.Entry<Pass>): OlderPassRow {
  const { vehicle } = pass
  const stands = standing(user, pass)
  return {
    applyDetailId: pass.id,
    groupId: pass.orgId,
    carOwner: pass.owner ?? vehicle?.unitName ?? '',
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

/** Returns the application with all its vehicles, and the decisions on the vehicle of `pass`. */
function read(platform: Platform, user: User, pass: shared.Entry<Pass>): OlderPassRecord {
  const steps = stepsOf(platform, pass)
  // Builds two keys per level: `minister` gives `ministerApproveOperationStatus` and
  // `ministerApproveOpinion`. Both stay undefined until that node has decided since the last
  // submission, so after a resubmission the earlier decisions show only in the log.
  const decided = (level: 'minister' | 'deputyDirector' | 'director', node: string) => {
    const { line, comment } = decisionAt(steps, node, passing.approval.start) ?? {}
    return { [`${level}ApproveOperationStatus`]: line, [`${level}ApproveOpinion`]: comment }
  }
  const form = pass.letters.find(({ annexname }) => annexname === papers.form)
  // The order matters: the stored people come after the default reason and can replace it. Newer
  // applications have no such row, and spreading undefined changes nothing.
  return {
    // Default for applications from the newer form, which has no reason field.
    applyRemark: `通行证${kindOf(pass)}`,
    ...people(platform).find(pass.number),
    groupName: pass.orgName,
    contactName: pass.contact,
    contactTel: pass.phone,
    applyLetterFile: pathsOf(pass.letters.filter((letter) => letter !== form)),
    applyFormFile: form?.annexurl,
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
