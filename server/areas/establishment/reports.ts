/*
 * Offers the purchases beyond the standard under other paths, field names and status codes than
 * purchases.ts, whose functions and table it uses. Requests are translated by `writtenIn` and
 * `matching`, records by `reportOf`, and no data is kept here. Approvers list their tasks and act
 * on them through one endpoint, where `Otype` from the list says which action is meant. Applicants
 * file, edit and end applications, subject to `standing` and `ended`. Leaders to whom an approver
 * sends an application add their opinions, which are stored apart from the decisions.
 */
import type { ImportantLeader } from '../../../src/features/applications/records.ts'
import type {
  ApprovalRecord,
  Defaults,
  FoundReport,
  Operation,
  Report,
  Review,
  StatusOption,
  WaitingReport,
} from '../../../src/features/overstandard-reports/records.ts'
import * as approvals from '../../core/approvals.ts'
import { codeTable } from '../../core/codeTable.ts'
import { fullName, organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, page, type Query } from '../../core/queries.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { everybody, staff, visibleRecords, whoMaySee, withPermission } from '../../core/rights.ts'
import { hasRole, type User, users } from '../../core/users.ts'
import { currentTask, instances, tasks, wasDecided } from '../../core/workflow.ts'
import { vehiclesWithin } from '../fleet/vehicles.ts'
import { decisionsOn, stepsOn } from './consulting.ts'
import {
  changePurchase,
  confirming,
  decidePurchase,
  filePurchase,
  newestFirst,
  type Purchase,
  purchaseFiling,
  purchaseFilters,
  purchases,
  purchaseTasks,
  revokePurchase,
  type Written,
} from './purchases.ts'
import {
  awaitsReading,
  enterOpinion,
  leaders,
  readingsOf,
  sendToRead,
  whoWasSent,
} from '../assets/readings.ts'

const follow = { filed: '0', accepted: '1', passed: '-1', returned: '-2' }
/** Maps the status codes of the search form to those of the records. */
const searched: Record<string, string> = codeTable({
  0: follow.filed,
  1: follow.accepted,
  2: follow.passed,
  3: follow.returned,
})
/**
 * Exists only in the search form. In a record, `IsDel` tells that it was revoked, not
 * `FollowStatus`.
 */
const revoked = '4'

/**
 * Divides the undecided applications more finely than `statusOf`: one without decisions is filed,
 * one with at least one is accepted. It ignores `isRevoked`, so callers for whom that matters
 * check it first.
 */
function followOf(platform: WithTables, record: Purchase) {
  const task = currentTask(platform, record.processInstanceId)
  if (!task) return follow.passed
  if (task.node === purchaseFiling) return follow.returned
  return decisionsOn(platform, record).length ? follow.accepted : follow.filed
}

/**
 * Ownership comes from the process, which knows who filed the application. The contact person is
 * free text and may be somebody else.
 */
const isOwn = (platform: WithTables, user: User, { processInstanceId }: Purchase) =>
  instances(platform).get(processInstanceId).applicantId === user.userId

/** Converts a file path to the format of this interface. `pathThere` converts it back. */
const pathHere = (path: string) => `..${path}`
/**
 * Turns both '../files/a.png' and '../Content/files/Photo/a.png' into '/files/a.png', and leaves a
 * path in another form as it is. A missing path becomes an empty text, which `checked` refuses.
 */
const pathThere = (path = '') => path.replace(/^\.\.(\/Content)?\/files\/(Photo\/)?/, '/files/')

/**
 * Gives each file path twice, with the leading dots and, in the fields ending in `_Img`, as
 * stored.
 */
const reportOf = (platform: WithTables, record: Purchase): Report => ({
  BizID: record.id,
  GroupName: record.orgName,
  ContactPerson: record.contactPerson,
  ContactPhone: record.contactPhone,
  CreateTime: record.createTime,
  CarTotal: record.carTotalCount,
  Vehicle: record.carEstablishmentCount,
  PersonNum: record.personEstablishmentCount,
  Matter: record.detail,
  Cause: record.applyReason,
  Img_Application: pathHere(record.applicationLetterUrl),
  Certificate: pathHere(record.evidenceUrl),
  Img_Application_Img: record.applicationLetterUrl,
  Certificate_Img: record.evidenceUrl,
  FollowStatus: followOf(platform, record),
  IsDel: record.isRevoked ? '1' : '0',
})

/**
 * The names differ from those in `reportOf`: a client reads `Vehicle`, `PersonNum` and `Matter`
 * but writes `VehicleNum`, `PersonnelCompilationNum` and `Matters`. Fields that are missing here
 * are refused later by `checked`.
 */
const writtenIn = (body: Query): Written => ({
  contactPerson: body.ContactPerson,
  contactPhone: body.ContactPhone,
  carTotalCount: body.CarTotal,
  carEstablishmentCount: body.VehicleNum,
  personEstablishmentCount: body.PersonnelCompilationNum,
  detail: body.Matters,
  applyReason: body.Cause,
  applicationLetterUrl: pathThere(body.Application_letter_Url),
  evidenceUrl: pathThere(body.Certificate_Url),
})

/** The older interface to the purchases beyond the standard. */
export function serveReports(platform: Platform) {
  const { postForm, post } = platform

  // Converts only the rows of the requested page. With 21 matches and a size of 10 there are 3
  // pages; without a valid size 10 is assumed, and no matches give 0 pages.
  function pageOf<Row>(found: Purchase[], { PageIndex, PageSize }: Query, row: (record: Purchase) => Row) {
    return {
      dataList: page(found, PageIndex, PageSize).map(row),
      pages: Math.ceil(found.length / (Number(PageSize) || 10)),
      totalRecordNum: found.length,
    }
  }
  // Leaves the status out, because the codes here differ from those that `purchaseFilters`
  // compares. The search below filters by status itself.
  const matching = (found: readonly Purchase[], body: Query) =>
    filter(
      found,
      {
        id: body.BizID,
        orgId: body.GroupID,
        orgNature: body.GroupType,
        applyStartTime: body.StartTime,
        applyEndTime: body.EndTime,
      },
      purchaseFilters(platform),
    )

  post('/ApplyRepair/GetStatusSelection', everybody, (): StatusOption[] => [
    { Txt: '待审批', Val: '0', Selected: '1' },
    { Txt: '已审批', Val: '1', Selected: '0' },
  ])
  postForm('Excessive/QueryList_ExssiveApply.aspx', everybody, ({ user, body }) => {
    const isDone = body.ApplyStatus === '1'
    // Tasks at the filing node belong to applicants who got their application back, so they are no
    // work for an approver.
    const own = purchaseTasks(platform, user, isDone ? 'done' : 'open').filter(
      ({ task }) => task.node !== purchaseFiling,
    )
    // Remembers the node of each record, since `matching` handles records without their tasks. It
    // matters only for open tasks, where it separates confirming from approving.
    const nodes = new Map(own.map(({ record, task }) => [record.id, task.node]))
    const found = matching(
      own.map(({ record }) => record),
      body,
    )
    return pageOf(found, body, (record): WaitingReport => {
      const confirms = nodes.get(record.id) === confirming
      // `Otype` tells the client what it can do: '1' decide, '2' confirm, '3' nothing more, '4'
      // take back a decision that the user passed on. The client sends it back to the next
      // endpoint.
      return {
        ...reportOf(platform, record),
        statusDes: isDone ? '已审批' : confirms ? '待确认' : '待审批',
        Otype: isDone ? (approvals.passedOnBy(platform, user, record) ? '4' : '3') : confirms ? '2' : '1',
        UserType: hasRole(user, '业务处理人员') ? '3' : '5',
      }
    })
  })
  postForm(
    'Excessive/ApprovalOperation.aspx',
    whoMaySee(purchases, 'BizID'),
    ({ user, body: { Otype, Oparams, Comments, userList } }, record) => {
      // Comes before the look at the current task, because the user who takes a decision back has
      // already handed the task on.
      if (Otype === '4') {
        approvals.takeBack(platform, user, record, Comments)
        return {}
      }
      const { id, processInstanceId } = record
      const task = currentTask(platform, processInstanceId)
      // The user must hold the task, and it must be of the kind that the client showed. If the
      // list showed an approval (`Otype` '1') but the application is at confirmation by now, the
      // comparison is true === false, and nothing is decided.
      const isSeen = task?.handlers.includes(user.userId) && (task.node === confirming) === (Otype === '2')
      // Separates two reasons for an outdated page: without any decision the application was
      // cancelled or withdrawn, otherwise somebody has dealt with it, which the client learns from
      // code 700.
      if (!isSeen && !wasDecided(platform, processInstanceId)) throw new Refusal('该申请已被取消或撤回', 409)
      if (!isSeen) return { resultCode: 700 }
      // A confirmation passes whatever `Oparams` says, since that node has no line for returning.
      // For an approval, '1' passes and anything else returns the application.
      decidePurchase(platform, user, id, Otype === '2' || Oparams === '1', Comments)
      // Runs after the decision, so a refused decision is sent to no leader. `userList` is a JSON
      // text, and a missing one counts as an empty list.
      sendToRead(platform, id, JSON.parse(userList || '[]') as string[])
      return {}
    },
  )

  postForm(
    'Excessive/QueryList_ExssiveSelect.aspx',
    visibleRecords(purchases),
    ({ user, body }, purchases) => {
      const { ApplyStatus: code } = body
      // Applications that still need this user's opinion are put at the top, whatever their age.
      const sent = purchases.filter(({ id }) => awaitsReading(platform, id, user))
      // The Set keeps the first occurrence: with C awaiting an opinion and B, C, A sorted by time,
      // the result is C, B, A. Without a status code everything stays, revoked applications
      // included. A revoked one otherwise matches only code '4', so it can't turn up among the
      // passed ones.
      const found = matching([...new Set([...sent, ...newestFirst(platform, user, purchases)])], body).filter(
        (record) =>
          !code || (record.isRevoked ? code === revoked : followOf(platform, record) === searched[code]),
      )
      return pageOf(found, body, (record): FoundReport => {
        const { BizID, GroupName, ContactPerson, ContactPhone, CreateTime, FollowStatus, IsDel } = reportOf(
          platform,
          record,
        )
        return {
          BizID,
          GroupName,
          LinkMan: ContactPerson,
          ContactPhone,
          CreateTime,
          FollowStatus,
          IsDel,
          IsSpecialLeader: awaitsReading(platform, record.id, user) ? '1' : '0',
          ApplyUser: isOwn(platform, user, record) ? '1' : '0',
          isSuperAdmin: hasRole(user, '省级管理员') ? '1' : '0',
        }
      })
    },
  )
  postForm('Excessive/Excssive_ApplyInfo.aspx', whoMaySee(purchases, 'BizID'), (_, record) =>
    reportOf(platform, record),
  )
  // Values to fill in a new application. The real number counts the vehicles of the whole unit,
  // including organisations below it, while `UnitCarNum` is its quota.
  postForm('Excessive/GetUserInfo.aspx', everybody, ({ user }): Defaults => {
    const unit = organisation(platform, user.unitId)
    return {
      GroupName: unit.orgName,
      UserName: user.name,
      MobilePhone: user.mobile,
      UnitRealCarNum: String(vehiclesWithin(platform, unit.orgId).length),
      UnitCarNum: String(unit.unitcarnum),
      UnitPersonNum: String(unit.unitpersonnum),
    }
  })

  postForm('Excessive/Excessive_Apply.aspx', withPermission('车辆购置申请'), ({ user, body }) => {
    filePurchase(platform, user, writtenIn(body))
    return {}
  })
  // Returns the record, so that a caller can check and pass it on in one expression. `at` lists
  // the statuses in which the action is allowed. A revoked application is refused in all of them.
  function standing(record: Purchase, ...at: string[]) {
    if (record.isRevoked || !at.includes(followOf(platform, record))) {
      throw new Refusal('该申请当前不能修改', 409)
    }
    return record
  }
  /** Refuses unless the user may end the application, and it is undecided or was returned. */
  function ended(user: User, record: Purchase) {
    // An administrator of the province may end the application of somebody else but can't edit it,
    // as the next endpoint accepts only the applicant.
    const isAllowed = isOwn(platform, user, record) || hasRole(user, '省级管理员')
    if (!isAllowed) throw new Refusal('只有申请人可以修改', 403)
    return standing(record, follow.filed, follow.returned)
  }
  postForm('Excessive/Exssive_Edit', whoMaySee(purchases, 'BizID'), ({ user, body }, record) => {
    if (!isOwn(platform, user, record)) throw new Refusal('只有申请人可以修改', 403)
    // Editing is possible only before the first decision, so that nobody's decision refers to a
    // text that changed later. A returned application is refused here too, although it can still
    // be ended.
    changePurchase(platform, standing(record, follow.filed), writtenIn(body))
    return {}
  })
  postForm('Excessive/Exssive_Delete.aspx', whoMaySee(purchases, 'BizID'), ({ user }, record) => {
    revokePurchase(platform, user, ended(user, record))
    return {}
  })
  // Differs from the path above by a single underscore. The one above marks the record as revoked,
  // so that the search still shows it, while this one hands it to `approvals.discard`. Both allow
  // the same users and statuses.
  postForm('Excessive/ExssiveDelete.aspx', whoMaySee(purchases, 'BizID'), ({ user }, record) => {
    approvals.discard(platform, user, ended(user, record))
    return {}
  })

  // Access depends on having been sent the application, not on the right to see it as for the
  // other endpoints with a `BizID`.
  postForm('Excessive/ImportLeader_LookUp.aspx', whoWasSent, ({ user, body }) => {
    enterOpinion(platform, body.BizID, user, body.Comment)
    return {}
  })
  postForm('Excessive/QueryReview_Leader.aspx', whoMaySee(purchases, 'BizID'), (_, { id }) => ({
    dataList: readingsOf(platform, id).map(({ by, opinion }): Review => ({
      RealName: by,
      Comments: opinion,
    })),
  }))
  // The ids become texts here, the form in which `sendToRead` takes the chosen leaders from
  // `userList`.
  const importantLeaders = ({ user }: { user: User }) => ({
    dataList: leaders(platform, user).map(({ NAME, user_id }): ImportantLeader => ({
      UserId: String(user_id),
      RealName: NAME,
    })),
  })
  postForm('ApplyRepair/GetimportantLeader', staff, importantLeaders)
  // Unlike the endpoint above, this one responds without a result code.
  post('/ApplyRepair/GetimportantLeader.aspx', staff, importantLeaders)
  postForm('Excessive/Query_ApproveRecord.aspx', whoMaySee(purchases, 'BizID'), (_, record) => ({
    dataList: stepsOn(platform, record).map(({ node, by, line, comment, endTime }): ApprovalRecord => ({
      UserType: node,
      ApprovalTime: endTime!,
      RealName: by,
      Result: line!,
      Comments: comment,
    })),
  }))
  postForm(
    'Excessive/QueryTask_ExcessiveApply.aspx',
    whoMaySee(purchases, 'BizID'),
    ({ body }, { processInstanceId }) => {
      // Lists the finished tasks of the process and leaves out the open one. `Des` joins node and
      // line, as in '业务审批：通过', and is the node alone if no line was recorded.
      const steps = tasks(platform)
        .by('processInstanceId', processInstanceId)
        .filter(({ endTime }) => endTime)
        .map(({ node, handledBy, line, comment, endTime }): Operation => {
          const { name, orgId } = users(platform).get(handledBy)
          return {
            UserName: name,
            DeptName: fullName(platform, orgId),
            Comments: comment,
            Des: line ? `${node}：${line}` : node,
            CreateDate: endTime!,
          }
        })
      return { dataList: page(steps, body.PageIndex, body.PageSize) }
    },
  )
}
