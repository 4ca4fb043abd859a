/*
 * Takes applications to change the use of vehicles, move them to another unit or set a new quota,
 * and carries them from filing to effect. Filing and resubmitting pass through the same
 * validation, which rebuilds the car data from the vehicle records before the approval process
 * stores it. An approver then agrees or returns the application, and a separate confirmation with
 * a reply letter triggers the change to vehicles or organisations. The stages share the
 * `adjustments` table, whose `flowStatus` and `approveStatus` are set by the approval's nodes and
 * read by the guards. Conditions checked at filing are checked again later, because cars and units
 * can change while an application waits.
 */
import type {
  AdjustableCar,
  AdjustedCar,
  AdjustmentRequest,
  AdjustmentRow,
} from '../../../src/features/establishment/records.ts'
import type { TaskChoice } from '../../../src/kit/deciding/task.ts'
import type { Code } from '../../../src/outside/backend.ts'
import * as approvals from '../../core/approvals.ts'
import { dictionary } from '../../core/dictionaries.ts'
import { type Call, withCode0, withCode200 } from '../../core/endpoints.ts'
import {
  fullName,
  isWithin,
  type Organisation,
  organisation,
  organisations,
  orgTypes,
  unitOf,
} from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import {
  filter,
  includes,
  isSameValue,
  notAfter,
  notBefore,
  page,
  paged,
  type Query,
} from '../../core/queries.ts'
import { defineTable, nextKeyOfDay, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { everybody, visibleRecords, whoMaySee, withAccess, withPermission } from '../../core/rights.ts'
import { hasPermission } from '../../core/roles.ts'
import { checkPermission, type User, users } from '../../core/users.ts'
import { currentTask } from '../../core/workflow.ts'
import { checkNotBooked, fleetOf, transferVehicle, vehicleOfUnit } from '../assets/outcomes.ts'
import type { Submission } from '../assets/passes.ts'
import { checkStays, leavingBy } from '../assets/purchases.ts'
import { byOrgOrReaders, sentRecords } from '../assets/readings.ts'
import { card, findVehicles } from '../fleet/index.ts'
import {
  onPlateChange,
  vehicleOfPlate,
  vehicles,
  vehiclesWithin,
  whileLeaving,
  whyEnded,
} from '../fleet/vehicles.ts'
import { adjustType, kinds } from './codes.ts'

export interface Adjustment extends Omit<AdjustmentRow, 'taskDTO' | 'checkUndo' | 'createUser'> {
  applicantId: string
  establishCarId: string
  processInstanceId: string
  /** The unit that applied. */
  orgId: string
  /**
   * The plates and names here are copies, while `carId` identifies the car. Comparisons between
   * applications go by `carId`, so they still hold after a plate change.
   */
  carTable: (AdjustedCar & { carId: string })[]
}

export const adjustments = withAccess(
  defineTable<Adjustment>('adjustments', 'establishCarId'),
  '申请',
  byOrgOrReaders('establishCarId'),
)

/** The menu has separate functions for each kind of adjustment. */
const functionsFor = (act: '申请' | '审批' | '查询') => kinds.map((kind) => `${kind}${act}`)
export const approvers = withPermission(...functionsFor('审批'))
const applicants = withPermission(...functionsFor('申请'))

/**
 * Serves as the start, as the target of 驳回 and as the key of the applicant's node, so the three
 * must stay the same string.
 */
const start = '编制调整申请'
/**
 * This status text is also a condition: batch decisions refuse it, the confirmation requires it,
 * and it marks cars of a transfer as leaving.
 */
const confirming = '待业务处理人员确认'

/**
 * The usual path is 业务审批, then 业务确认, then `takeEffect`. 驳回 leads back to the applicant, whose 提交
 * starts again at 业务审批. Along the way `approveStatus` is '0', then '3', then '2', with '1' while
 * the applicant holds it and '' after withdrawal. The guards below compare these codes literally,
 * so changing one here means changing them there.
 */
const approval = approvals.defineApproval<Adjustment, 'flowStatus' | 'approveStatus'>({
  name: '编制调整',
  start,
  records: adjustments,
  first: '业务审批',
  nodes: {
    业务审批: {
      decides: { role: '业务审批人', in: 'province' },
      status: { flowStatus: '待业务审批人审批', approveStatus: '0' },
      lines: [
        { name: '同意', to: '业务确认' },
        { name: '驳回', to: start },
      ],
    },
    业务确认: {
      decides: { role: '业务处理人员', in: 'province' },
      status: { flowStatus: confirming, approveStatus: '3' },
      lines: [{ name: '通过', effect: takeEffect }],
    },
    [start]: {
      decides: 'applicant',
      status: { flowStatus: '待申请人处理', approveStatus: '1' },
      lines: [{ name: '提交', to: '业务审批' }],
    },
  },
  approved: { flowStatus: '审批通过', approveStatus: '2' },
  withdrawn: { flowStatus: '已撤回', approveStatus: '' },
  // The three car lists run parallel, one entry for each car in the same order. Two cars A and B
  // going to units X and Y give [A, B] and [X, Y].
  formValues: ({ establishmentCount, carTable, multifiles }) => ({
    编制数: establishmentCount,
    车辆: carTable.map(({ carNo }) => carNo),
    调整至使用性质: carTable.map(({ toUseNature }) => toUseNature),
    调整至单位: carTable.map(({ toOrgId }) => toOrgId),
    申请函: multifiles,
  }),
})

/**
 * Openness is read from the workflow, not from the status texts. A returned application is
 * therefore still open, which is why `isUnderWay` also looks at `approveStatus`.
 */
const isOpen = (platform: WithTables, { processInstanceId }: Adjustment) =>
  Boolean(currentTask(platform, processInstanceId))

/** A returned application waits for its applicant, so it doesn't block others. */
const isUnderWay = (platform: WithTables, record: Adjustment) =>
  record.approveStatus !== '1' && isOpen(platform, record)

// Applications hold a copy of the plate, so it has to follow the vehicle record. There is no
// filter on status, so finished applications get the new plate too.
onPlateChange((platform, { carId, carNo }) => {
  for (const { establishCarId, carTable } of adjustments(platform).rows)
    if (carTable.some((car) => car.carId === carId))
      adjustments(platform).change(establishCarId, {
        carTable: carTable.map((car) => (car.carId === carId ? { ...car, carNo } : car)),
      })
})

// A transfer counts here only once it awaits confirmation. While it is with the first approver or
// back with the applicant, it doesn't mark its cars as leaving.
whileLeaving((platform, carId) =>
  adjustments(platform).rows.some(
    ({ adjustType: kind, carTable, flowStatus }) =>
      kind === adjustType.unit && flowStatus === confirming && carTable.some((car) => car.carId === carId),
  ),
)

/**
 * Describes what a client may send, so most fields are optional and `checked` supplies defaults or
 * refuses. Of each car, `carOf` reads just the plate and the wanted use and unit; the other
 * details come from the vehicle record.
 */
type Sent = Pick<AdjustmentRequest, 'adjustType' | 'contactPerson' | 'contactPhone'> &
  Partial<Pick<AdjustmentRequest, 'applyReason' | 'applyUrl' | 'productionUrl' | 'multifiles'>> & {
    establishmentCount?: Code
    carTable?: Partial<AdjustedCar>[]
  }

export function serveAdjustments(platform: Platform) {
  const { count, get, post } = platform

  const waiting = (user: User) =>
    approvals.tasksOf(platform, user, [approval], 'open').map(({ record }) => record)
  // The position in this list is the kind's code, so the order must match `kinds` and
  // `adjustType`: carAdjustment is 1, 车辆调剂. The index is a number and the stored code a string,
  // hence `isSameValue` instead of `===`.
  for (const [type, name] of (['useAdjustment', 'carAdjustment', 'quotaAdjustment'] as const).entries())
    count(
      name,
      (user) => waiting(user).filter(({ adjustType }) => isSameValue(adjustType, type)),
      `${kinds[type]}审批`,
    )

  get(
    '/api/system/getVornOrgs',
    everybody,
    ({ query }) => {
      const { orgId: id, orgName, unitcarnum } = organisation(platform, query.id)
      return [{ id, orgName, unitcarnum }]
    },
    withCode0,
  )
  get('/api/getCarChooseListForEstablishment', applicants, ({ query, user }) => {
    const found = findVehicles(platform, user, { orgId: user.unitId, carNo: query.carNo })
    // The client counts pages from 1, and the number passed on is one lower: page 3 becomes '2',
    // and a missing page becomes '0'.
    const { data, recordsTotal } = paged(found, { ...query, page: String(Number(query.page || 1) - 1) })
    const cars = data.map((vehicle): AdjustableCar => {
      const { carId, carNo, orgName = '', tcarModelIdStr: modelName = '' } = card(platform, vehicle)
      return { carId, carNo, orgName, modelName }
    })
    return { data: cars, recordsTotal }
  })

  post<Sent>(
    '/api/establishAdjust/apply',
    applicants,
    ({ body, user }) => fileAdjustment(platform, user, body).establishmentId,
    withCode0,
  )
  // Serves the resubmission of a returned application. The status must be '1', so an application
  // that is with an approver can't be changed underneath them.
  post(
    '/api/establishAdjust/updateOneRecord',
    whoMaySee(adjustments, 'establishCarId'),
    ({ body, user }: Call<Sent & { data?: TaskChoice }>, former) => {
      // The applicant may have resubmitted the application on another phone.
      if (former.approveStatus !== '1') throw new Refusal('该申请当前不能修改', 409)
      // The stored kind comes last in the spread and overrides the one sent, so an application
      // can't change its kind when resubmitted. Passing `former` keeps the checks for competing
      // applications from finding this one.
      const changes = checked(platform, user, { ...body, adjustType: former.adjustType }, former)
      approvals.resubmit(platform, user, former, changes)
    },
    withCode200,
  )

  post<Query>('/api/establishAdjust/queryApproval', everybody, ({ body, user }) => {
    return list(platform, user, waiting(user), '审批', body)
  })
  post('/api/establishAdjust/query', visibleRecords(adjustments), ({ body, user }: Call<Query>, visible) =>
    list(platform, user, visible, '查询', body),
  )

  post<{ data: Submission[] }>(
    '/api/establishAdjust/batchSubmit',
    approvers,
    ({ body, user }) =>
      approvals.inBatch(
        platform,
        body.data ?? [],
        ({ bizid }) => bizid,
        ({ bizid, taskId, comment, todo }) =>
          decideAdjustment(platform, user, bizid, { taskId, comment, isPassed: todo === 'submit' }),
      ),
    withCode200,
  )
  post<Confirmation>(
    '/api/establishAdjust/confirm',
    whoMaySee(adjustments, 'establishCarId'),
    ({ body, user }) => confirmAdjustment(platform, user, body),
    withCode200,
  )

  // The record's key is nested in this request, at `data.bizid`, unlike the other operations on a
  // single application.
  post(
    '/api/establishAdjust/undo',
    whoMaySee(adjustments, 'data.bizid'),
    ({ body, user }: Call<{ data?: { comment?: string } }>, record) => {
      if (!mayWithdraw(platform, user, record)) throw new Refusal('该申请当前不能撤回', 409)
      approvals.withdraw(platform, user, record, body.data?.comment)
    },
    withCode200,
  )
  post(
    '/api/establishAdjust/delAdjustApply',
    whoMaySee(adjustments, 'establishCarId'),
    ({ user }, record) => {
      if (record.applicantId !== user.userId) throw new Refusal('只有申请人可以删除', 403)
      if (record.approveStatus === '2') throw new Refusal('已通过的申请不能删除', 409)
      // A returned application gets past this check although its task is still open, so its
      // applicant can delete it without withdrawing first.
      if (isUnderWay(platform, record)) {
        // Suggests withdrawing only if `mayWithdraw` would accept it. At the confirmation stage
        // that takes a car that has left or is leaving.
        const advice = mayWithdraw(platform, user, record) ? '，请先撤回' : ''
        throw new Refusal(`审批中的申请不能删除${advice}`, 409)
      }
      approvals.discard(platform, user, record)
    },
    withCode200,
  )
}

/**
 * Decides the first stage, for both the batch endpoint here and the one in consulting.ts. The
 * confirmation stage is refused because it has its own way through `confirmAdjustment`, which
 * demands a reply letter.
 */
export function decideAdjustment(
  platform: Platform,
  user: User,
  id: unknown,
  { isPassed, ...decision }: { taskId: string; comment?: string; isPassed: boolean },
) {
  const record = adjustments(platform).get(id)
  if (record.flowStatus === confirming) throw new Refusal('该申请已到确认环节')
  // Only agreement needs the cars to be still available. Rejection must stay possible when one has
  // gone, since that is what the message advises.
  if (isPassed) checkHeld(platform, record, '请驳回')
  approvals.decide(platform, user, record, { ...decision, lineKey: isPassed ? '同意' : '驳回' })
}

/**
 * Applicants can withdraw while nobody has decided on the present version, or if a car has left the unit or is
 * about to.
 */
const mayWithdraw = (platform: WithTables, user: User, record: Adjustment) =>
  (record.approveStatus === '0' ||
    record.carTable.some(
      ({ carId }) => !vehicleOfUnit(platform, record.orgId, carId) || leavingBy(platform, carId),
    )) &&
  approvals.mayWithdraw(platform, user, record)

/**
 * Starts the approval for the user's own unit, which is taken from the user and not from the
 * request. The permission depends on the kind: code '1' requires 车辆调剂申请.
 */
export function fileAdjustment(platform: Platform, user: User, sent: Sent) {
  checkPermission(user, `${kinds[Number(sent.adjustType)]}申请`)
  if (!sent.multifiles?.length) throw new Refusal('请至少上传一个申请函')
  const { orgId, orgName } = organisation(platform, user.unitId)
  // One number gives both identifiers: `establishmentId` is the number itself, shown to users, and
  // `establishCarId` is the same with '-1' appended, the key of the table.
  const number = nextKeyOfDay(platform, 'BZ')
  return approvals.startApproval(platform, user, approval, {
    ...checked(platform, user, sent),
    establishCarId: `${number}-1`,
    establishmentId: number,
    orgId,
    applyOrgId: orgId,
    applyOrgName: orgName,
    applyTime: platform.time(),
    applicantId: user.userId,
  })
}

/** Validates the application, and reads the data of its cars from their records. */
function checked(platform: Platform, user: User, sent: Sent, former?: Adjustment) {
  const isQuota = sent.adjustType === adjustType.quota
  const unit = organisation(platform, user.unitId)
  // Accepts 12 or '12', but refuses '0', '012', '-3' and '1.5'. A missing count becomes the text
  // 'undefined' and is refused too.
  if (isQuota && !/^[1-9]\d*$/.test(String(sent.establishmentCount))) {
    throw new Refusal('编制数拟调整为必须为正整数！')
  }
  // A quota application drops any cars sent with it. `takeEffect` relies on that, as it goes
  // through the car list for every kind.
  const carTable = isQuota ? [] : (sent.carTable ?? []).map((car) => carOf(platform, unit.orgId, car))
  if (!isQuota && !carTable.length) throw new Refusal('车辆信息不能为空！')
  // Compares the cars found, not the plates sent. If two entries lead to the same car, the set has
  // size 1 against a list of 2.
  if (new Set(carTable.map(({ carId }) => carId)).size < carTable.length) throw new Refusal('车辆不能重复')
  for (const car of carTable) {
    checkCar(platform, sent.adjustType, unit.orgId, car, former)
    if (sent.adjustType === adjustType.use && car.toUseNature === car.useNature)
      throw new Refusal(`${car.carNo}的使用性质已是${car.useNature}`)
  }
  if (isQuota) checkQuota(platform, unit, Number(sent.establishmentCount), former)
  // The number of vehicles and the present quota are snapshots, taken anew at each resubmission.
  // The quota is stored once more at the confirmation.
  return {
    adjustType: sent.adjustType,
    contactPerson: sent.contactPerson,
    contactPhone: sent.contactPhone,
    carTotalSize: vehiclesWithin(platform, unit.orgId).length,
    nowestablishmentCount: unit.unitcarnum,
    establishmentCount: sent.establishmentCount ?? '',
    applyReason: sent.applyReason ?? '',
    applyUrl: sent.applyUrl ?? '',
    productionUrl: sent.productionUrl ?? '',
    multifiles: sent.multifiles ?? [],
    carTable,
  }
}

/**
 * Looks the car up by plate and builds the stored entry. Cars of organisations below the unit
 * qualify as well, because the test is `isWithin` and not equality.
 */
function carOf(platform: WithTables, unitId: string, sent: Partial<AdjustedCar>) {
  const vehicle = vehicleOfPlate(platform, sent.carNo)
  if (!vehicle || !isWithin(platform, vehicle.orgId, unitId))
    throw new Refusal(`${sent.carNo || '车辆'}不在申请单位名下`)
  const { carId, carNo, vin = '', ...texts } = card(platform, vehicle)
  return {
    carId: String(carId),
    carNo,
    carOrgId: vehicle.orgId,
    carOrgName: fullName(platform, vehicle.orgId),
    carFrameNo: vin,
    carType: texts.tcarModelIdStr ?? '',
    useNature: texts.carUseidStr ?? '',
    toUseNature: sent.toUseNature ?? '',
    toOrgId: sent.toOrgId ?? '',
    toOrgName: sent.toOrgName ?? '',
  }
}

/**
 * Applications carry the display text of a use, while vehicles store the dictionary's value. An
 * unknown text gives undefined, which `checkCar` turns into a refusal.
 */
const natureOf = (text: string) => dictionary('useNatures').find(({ dicDisplay }) => dicDisplay === text)

/** Refuses an unchanged quota, and a second open application, because it would overwrite the first. */
function checkQuota(
  platform: WithTables,
  { orgId, orgName, unitcarnum }: Organisation,
  wanted: number,
  own?: Adjustment,
) {
  if (wanted === unitcarnum) throw new Refusal(`${orgName}的编制数已是${unitcarnum}`)
  // Leaves out the application being resubmitted. Since returned applications don't block, another
  // may have been filed meanwhile, and then the returned one is refused here when it comes back.
  const other = adjustments(platform)
    .by('orgId', orgId)
    .find(
      (other) =>
        other.adjustType === adjustType.quota &&
        other.establishCarId !== own?.establishCarId &&
        isUnderWay(platform, other),
    )
  if (other) throw new Refusal(`${orgName}已有车辆编制调整申请正在办理（${other.establishmentId}）`, 409)
}

/** Refuses a car that can't be adjusted as requested. Called at filing and again at the confirmation. */
function checkCar(
  platform: Platform,
  kind: string,
  unitId: string,
  { carId, carNo, toUseNature, toOrgId, toOrgName }: Adjustment['carTable'][number],
  own?: Adjustment,
) {
  // Looks through the applications of all units and kinds, so a pending change of use also blocks
  // a transfer of the same car. `own` is excluded by key; when filing there is none, and nothing
  // is left out.
  const isNamed = adjustments(platform).rows.some(
    (other) =>
      other.establishCarId !== own?.establishCarId &&
      isUnderWay(platform, other) &&
      other.carTable.some((car) => car.carId === carId),
  )
  if (isNamed) throw new Refusal(`${carNo}已有调整申请正在办理`, 409)
  if (kind === adjustType.use && !natureOf(toUseNature)) throw new Refusal('调整至使用性质不能为空！')
  if (kind !== adjustType.unit) return
  if (!toOrgId) throw new Refusal('调整至单位不能为空！')
  if (isWithin(platform, String(toOrgId), unitId)) throw new Refusal('请选择其他单位')
  // `newHolder` may fall back to a unit without a fleet, so the type must be checked here before
  // `takeEffect` transfers to the same result.
  const holder = newHolder(platform, String(toOrgId))
  if (holder?.orgType !== orgTypes.fleet) throw new Refusal(`${toOrgName}没有车队，不能接收车辆`)
  checkStays(platform, { carId, carNo })
}

/** Refuses if a car has left the unit since the application was filed, or is about to. */
function checkHeld(platform: WithTables, { adjustType: kind, orgId, carTable }: Adjustment, advice: string) {
  const gone = carTable.find(({ carId }) => !vehicleOfUnit(platform, orgId, carId))
  if (gone) throw new Refusal(`${gone.carNo}已不在申请单位名下，${advice}`, 409)
  // For a change of use or quota this is false, so a car that is about to leave stops transfers
  // only.
  const leaving = kind === adjustType.unit && carTable.find(({ carId }) => leavingBy(platform, carId))
  if (leaving) throw new Refusal(`${leaving.carNo}已在申请处置或更新，${advice}`, 409)
}

export interface Confirmation {
  establishCarId: string
  replyLetter?: string
  replayLetterName?: string
}

export function confirmAdjustment(
  platform: Platform,
  user: User,
  { establishCarId, replyLetter, replayLetterName }: Confirmation,
) {
  const record = adjustments(platform).get(establishCarId)
  const task = currentTask(platform, record.processInstanceId)
  // The status alone isn't enough: the user must also be among the handlers of the current task.
  // With no current task the condition fails as well.
  if (record.flowStatus !== confirming || !task?.handlers.includes(user.userId)) {
    throw new Refusal('该申请当前不由您确认', 409)
  }
  if (!replyLetter) throw new Refusal('请上传批复函！')
  checkHeld(platform, record, '请申请人撤回')
  // All cars are checked before anything is decided, so one refusal stops the whole application
  // before any car has changed.
  for (const car of record.carTable) {
    // The record must be passed as `own`. It is under way itself at this point and names the same
    // cars, so otherwise it would block its own confirmation.
    checkCar(platform, record.adjustType, record.orgId, car, record)
    if (record.adjustType === adjustType.unit) checkNotBooked(platform, car)
  }
  const completion = { taskId: task.taskId, lineKey: '通过', comment: '确认' }
  // Read before the decision, because `takeEffect` changes the quota. When a unit goes from 10 to
  // 12, the finished application keeps 10 as the former number.
  const { unitcarnum: nowestablishmentCount } = organisation(platform, record.orgId)
  const changes = { replyLetter, replayLetterName, nowestablishmentCount }
  approvals.decide(platform, user, record, completion, changes)
  // Changes of use and quota leave the cars with their holder, so nothing else about them has to
  // end.
  if (record.adjustType !== adjustType.unit) return
  for (const { carId } of record.carTable) {
    approvals.endAllAbout(platform, user, carId, whyEnded.moved)
  }
}

/**
 * Runs through the 通过 line of the approval, after `confirmAdjustment` has repeated the checks. It
 * refuses nothing itself.
 */
function takeEffect(
  platform: Platform,
  { adjustType: kind, orgId, establishmentCount, carTable }: Adjustment,
) {
  if (kind === adjustType.quota) {
    setQuota(platform, orgId, Number(establishmentCount))
  }
  for (const { carId, toUseNature, toOrgId } of carTable) {
    if (kind === adjustType.use) {
      // The non-null assertion rests on `checkCar`, which has refused texts without a dictionary
      // entry.
      vehicles(platform).change(carId, { carUseid: natureOf(toUseNature)!.dicValue })
    } else {
      transferVehicle(platform, carId, newHolder(platform, String(toOrgId)))
    }
  }
}

/** Changes the quotas of the fleet, the unit and all units above by the same difference. */
function setQuota(platform: WithTables, orgId: string, quota: number) {
  const unit = organisation(platform, orgId)
  // The difference is fixed before the loop, since the loop changes the unit's own number. Going
  // from 10 to 12 gives 2, so a parent at 50 becomes 52; a lower quota gives a negative
  // difference.
  const more = quota - unit.unitcarnum
  // Starts at the fleet if there is one and otherwise at the unit, then follows `parentId` until
  // no organisation is found.
  let place: Organisation | undefined = fleetOf(platform, orgId) ?? unit
  while (place) {
    organisations(platform).change(place.orgId, { unitcarnum: place.unitcarnum + more })
    place = organisations(platform).find(place.parentId)
  }
}

/** Returns the fleet of the chosen organisation, since only fleets hold vehicles. */
function newHolder(platform: WithTables, orgId: string) {
  // A fleet chosen directly is kept. The last fallback, the unit, is not a valid receiver and is
  // there for `checkCar` to refuse.
  const named = organisation(platform, orgId)
  return named.orgType === orgTypes.fleet ? named : (fleetOf(platform, orgId) ?? unitOf(platform, orgId))
}

/** Returns the adjustments whose kind is in the user's menu. Those filed or received last come first. */
function list(
  platform: WithTables,
  user: User,
  among: Readonly<Adjustment>[],
  act: '审批' | '查询',
  query: Query,
) {
  const allowed = functionsFor(act)
  // `functionsFor` keeps the order of `kinds`, so the code works as an index: '2' with 审批 requires
  // 车辆编制调整审批.
  const own = among.filter(({ adjustType }) => hasPermission(user.roles, allowed[Number(adjustType)]))
  const sent = sentRecords(platform, user)
  // If the application was sent to this user, the time of sending replaces the filing time, so an
  // old application sent today moves up.
  const reached = ({ establishCarId, applyTime }: Adjustment) => sent.get(establishCarId) ?? applyTime
  const found = filter(own, query, {
    adjustType: ({ adjustType }, kind) => isSameValue(adjustType, kind),
    establishmentId: ({ establishmentId }, text) => includes(establishmentId, text),
    // Matches in both directions: choosing a place finds applications from units below it and from
    // those above it.
    applyOrgId: ({ orgId }, place) => isWithin(platform, orgId, place) || isWithin(platform, place, orgId),
    applyStartTime: ({ applyTime }, day) => notBefore(applyTime, day),
    applyEndTime: ({ applyTime }, day) => notAfter(applyTime, day),
    approveStatus: ({ approveStatus }, code) => isSameValue(approveStatus, code),
  }).sort((one, other) => reached(other).localeCompare(reached(one)))
  // While an application is open, the unit's present quota replaces the stored one. Once closed,
  // it shows the number kept at the confirmation.
  const data = page(found, query.pageNum, query.pageSize, 1).map((record): AdjustmentRow => ({
    ...record,
    createUser: users(platform).get(record.applicantId).username,
    ...(isOpen(platform, record) && {
      nowestablishmentCount: organisation(platform, record.orgId).unitcarnum,
    }),
    checkUndo: mayWithdraw(platform, user, record) ? '1' : '0',
    taskDTO: {
      taskId: currentTask(platform, record.processInstanceId)?.taskId,
      processInstanceId: record.processInstanceId,
    },
  }))
  // Counts all matches, not just the rows of this page.
  return { data, totalSize: found.length }
}
