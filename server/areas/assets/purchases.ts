/*
 * Takes applications to buy, replace or dispose of vehicles from filing through approval to the
 * steps that follow it. Purchases and disposals share one line shape but live in separate tables,
 * so a request finds its business by the sent code, and a stored line finds it by whether a new
 * vehicle comes. Filing and correcting both pass through the same check, which turns client data
 * into a line and refuses a vehicle already leaving through another application. Approval itself
 * is left to the shared functions. After it, a table of follow-up steps decides who may move a
 * line on, from which progress, and what happens to the fleet.
 */
import type { BatchDecision } from '../../../src/features/assets/lines/batch.ts'
import type {
  AssetApplication,
  AssetHead,
  AssetLine,
  AssetPapers,
  SentAssetLine,
} from '../../../src/features/assets/lines/records.ts'
import type { SelectableVehicle } from '../../../src/features/applications/records.ts'
import { decideAll, discard, endAllAbout } from '../../core/approvals.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { type Call, type Received, withCode0, withCode200 } from '../../core/endpoints.ts'
import { organisation } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { includes, isSameValue, paged, type Query } from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { inRole, type Right, whoMaySee, withAccess, withPermission } from '../../core/rights.ts'
import { checkPermission, hasRole, maySeeOrg, type User } from '../../core/users.ts'
import { currentTask } from '../../core/workflow.ts'
import { matchesPlate, onPlateChange, vehicleOnRecord, whileLeaving, whyEnded } from '../fleet/vehicles.ts'
import * as shared from './applications.ts'
import { fromWhere, orderStatus, progress, stage } from './codes.ts'
import { deliver, fleetOf, isNewEnergy, retire, vehicleOfUnit, type Wanted } from './outcomes.ts'
import type { AttachmentReference } from '../../../src/kit/asking/uploads.ts'
import type { Code } from '../../../src/outside/backend.ts'
import { selectable } from './unitVehicles.ts'

/** One vehicle of an application. A purchase has `comes`, a disposal `goes`, and a replacement both. */
export interface Line extends shared.Item {
  /**
   * The unit the vehicle belongs to or will belong to, which can differ from the unit that files
   * the application.
   */
  carUnitId: string
  comes?: Wanted
  /** The vehicle's data at the time of filing. */
  goes?: SelectableVehicle
  /**
   * Undefined for an addition, since there is no old plate to keep.
   */
  keepsPlate?: boolean
  /**
   * Stored by `patch` when the request names no progress; the two papers below are stored by the
   * follow-up steps.
   */
  letter?: AttachmentReference
  plan?: AttachmentReference
  pickUpNote?: AttachmentReference
}

const start = '购置处置申请'

/** Fields whose changes the history lists. Omits the old vehicle's mileage, which changes by itself. */
const asks = ({ carUnitId, goes, comes, keepsPlate }: Line) => ({
  原车牌号: goes?.carNo,
  车辆所属单位: !goes && carUnitId,
  拟购品牌: comes?.brand,
  拟购车型: comes?.type,
  动力类型: comes?.power,
  号牌保留: Boolean(keepsPlate),
})

/**
 * Gives undefined for an addition, so such a line never matches a vehicle id.
 */
const vehicleOf = ({ goes }: Pick<Line, 'goes'>) => goes?.carId

/**
 * Additions and replacements both go here. The function names double as the permissions that the
 * endpoints check.
 */
const purchase = shared.defineBusiness({
  name: '车辆购置',
  start,
  prefix: 'GZ',
  records: withAccess(defineTable<Line>('purchases', 'id'), '申请', shared.byApplication),
  functions: { apply: '车辆购置申请', approve: '车辆购置审批', query: '车辆购置查询' },
  count: 'purchaseApproval',
  vehicleOf,
  asks,
})

const disposal = shared.defineBusiness({
  name: '车辆处置',
  start,
  prefix: 'CZ',
  records: withAccess(defineTable<Line>('disposals', 'id'), '申请', shared.byApplication),
  functions: { apply: '车辆处置申请', approve: '车辆处置审批', query: '车辆处置查询' },
  count: 'dealApproval',
  vehicleOf,
  asks,
})

// Lines hold a copy of the vehicle from the time of filing, so a new plate has to be written into
// each copy. The rest of the copy stays as filed, and lines that have already ended are updated
// too.
onPlateChange((platform, { carId, carNo }) => {
  for (const { records } of [purchase, disposal])
    for (const { id, goes } of records(platform).rows)
      if (goes?.carId === carId) records(platform).change(id, { goes: { ...goes, carNo } })
})

/**
 * Anything but the disposal code counts as a purchase, including a missing code.
 */
const businessAt = (code: unknown) => (isSameValue(code, fromWhere.disposal) ? disposal : purchase)
/**
 * Judges a stored line by its content: a replacement has both vehicles and is a purchase, so
 * `comes` decides and `goes` doesn't.
 */
const businessOf = ({ comes }: Line) => (comes ? purchase : disposal)

/**
 * Looks among the purchases first with `find`, so that a miss there goes on to the disposals. Only
 * the second lookup uses `get`, which leaves the handling of an unknown id to that table.
 */
const lineOf = (platform: WithTables, did: unknown) =>
  purchase.records(platform).find(did) ?? disposal.records(platform).get(did)

/** Names a vehicle in messages: by the old plate, else by the brand of the new vehicle. */
function nameOf(platform: WithTables, did: Code) {
  // Uses `find` on both tables, so an unknown id ends up as its own name in the message.
  const line = purchase.records(platform).find(did) ?? disposal.records(platform).find(did)
  return line?.goes?.carNo ?? line?.comes?.brand ?? did
}

/**
 * Presents both tables as one, for endpoints that get only an id and can't tell which business it
 * belongs to.
 */
const lines = withAccess(
  (platform: WithTables) => ({
    key: 'id' as const,
    get: (did: unknown) => lineOf(platform, did),
    rows: [purchase, disposal].flatMap(({ records }) => records(platform).rows),
  }),
  '申请',
  shared.byApplication,
)

/** Requires the menu function for purchases or disposals, whichever the request is about. */
const inBusiness =
  (act: keyof typeof purchase.functions): Right =>
  (_, { query, body, user }) =>
    checkPermission(user, businessAt(query.fromWhere ?? body.purchaseInfo?.[0]?.fromWhere).functions[act])

export function servePurchases(platform: Platform) {
  const { get, post } = platform

  post<AssetApplication>(
    '/api/talBuycarApply',
    inBusiness('apply'),
    ({ body, user }) => void fileLines(platform, user, body),
    withCode200,
  )
  post<AssetApplication>(
    '/api/updateTalBuycarApply',
    inBusiness('apply'),
    ({ body, user }) => {
      for (const sent of body.purchaseInfo ?? []) {
        const line = lineOf(platform, sent.did)
        // The business decides which table holds the line, so a correction can't turn a purchase
        // into a disposal. Switching between addition and replacement is possible, as both are
        // purchases.
        if (businessOf(line) !== businessAt(sent.fromWhere)) throw new Refusal('申请类型不能修改')
        // Passes the stored line along, so that `checkStays` doesn't count the line's own vehicle
        // as taken by another application.
        const changes = () => checkedLine(platform, user, sent, line)
        shared.applyAgain(platform, user, businessOf(line), line, headIn(body), changes)
      }
    },
    withCode200,
  )

  get('/api/talBuycarApplys/:bizid', whoMaySee(shared.applications, 'bizid'), (_, head): AssetHead => ({
    linkman: head.contact,
    linkmantel: head.phone,
    applyremark: head.remark,
    firstlvlcomments: head.opinion,
    multifiles: head.letters,
  }))
  get('/api/talOrviBuycarDetails/:did', whoMaySee(lines, 'did'), ({ user }, line) =>
    read(platform, user, shared.entry(platform, line)),
  )
  get('/api/buyOrHandleTodo', inBusiness('approve'), ({ query, user }) =>
    list(platform, user, 'waiting', query),
  )
  get('/api/queryBuyOrHandle', inBusiness('query'), ({ query, user }) => list(platform, user, 'all', query))

  post(
    '/api/buyOrHandle/complete',
    whoMaySee(lines, 'data.bizid'),
    ({ body: { data }, user }: Call<shared.Completing>, line) => shared.decide(platform, user, line, data!),
    withCode200,
  )
  post(
    '/api/buyOrHandle/undo',
    whoMaySee(lines, 'data.bizid'),
    ({ user }, line) => shared.withdraw(platform, user, line),
    withCode200,
  )
  post(
    '/api/buyOrHandle/del',
    inRole('省级管理员'),
    ({ body, user }) => discard(platform, user, lineOf(platform, body.bizid)),
    withCode200,
  )
  platform.postForm(
    'ApplyRepair/BatchApproval.aspx',
    withPermission(purchase.functions.approve, disposal.functions.approve),
    ({ body, user }) => {
      // Both lists arrive as JSON text inside form fields; a missing or empty field is read as an
      // empty list.
      const leaderIds: string[] = JSON.parse(body.userList || '[]')
      const decisions = JSON.parse(body.approvalInfo || '[]') as BatchDecision[]
      return decideAll(
        platform,
        decisions,
        ({ Did }) => nameOf(platform, Did),
        ({ Did, CurStatus, Oparams, Comments }) => {
          const line = lineOf(platform, Did)
          const taskId = currentTask(platform, line.processInstanceId)?.taskId
          // The client sends the stage it was showing. If the line has moved on since then, or has
          // no open task, the decision is refused instead of being applied to a different stage.
          // Past this point, '1' approves and any other value returns the application; a batch
          // can't reject one for good.
          if (!taskId || !isSameValue(line.stage, CurStatus)) throw new Refusal('该申请已处理', 409)
          shared.decide(platform, user, line, {
            taskId,
            lineKey: Oparams === '1' ? '通过' : '退回',
            comment: Comments,
          })
          // Runs after the decision, so leaders get nothing for a line whose decision was refused.
          shared.sendToLeaders(platform, line, leaderIds)
        },
      )
    },
  )
  post<Patch>(
    '/api/talOrviBuyCarDetail/addUrl',
    whoMaySee(lines, 'did'),
    ({ body, user }) => patch(platform, user, body),
    withCode0,
  )
}

/**
 * Files all lines of one application in one business, set by the first line. Every line is checked
 * before `shared.apply` is called, so one bad line stops the whole application.
 */
export function fileLines(platform: Platform, user: User, application: Received<AssetApplication>) {
  const sent = application.purchaseInfo ?? []
  const business = businessAt(sent[0]?.fromWhere)
  if (sent.some((line) => businessAt(line.fromWhere) !== business)) throw new Refusal('购置和处置请分别申请')
  const lines = sent.map((line) => checkedLine(platform, user, line))
  return shared.apply(platform, user, business, headIn(application), lines)
}

/**
 * Translates the client's field names to the shared ones; the endpoint that reads the head does
 * the reverse.
 */
const headIn = ({ baseInfo, multifiles = [] }: Received<AssetApplication>): shared.Head => ({
  contact: baseInfo?.linkman,
  phone: baseInfo?.linkmantel,
  remark: baseInfo?.applyremark,
  opinion: baseInfo?.firstlvlcomments,
  letters: multifiles,
})

/**
 * Finds the application that replaces or disposes of a vehicle. Rejected, withdrawn and returned applications
 * are ignored, so they don't block others.
 */
export function leavingBy(platform: WithTables, carId: string) {
  // Rejected and withdrawn are values of `progress`, but returned is a value of `stage`, hence the
  // separate test below. Lines that are approved or further along still count.
  const ended: string[] = [progress.rejected, progress.withdrawn]
  return [purchase, disposal]
    .flatMap(({ records }) => records(platform).rows)
    .find(
      (line) => vehicleOf(line) === carId && !ended.includes(line.progress) && line.stage !== stage.returned,
    )
}

// The vehicle counts as leaving only between the sending of the plan and its confirmation. An
// application that is still in approval, or just approved, doesn't count yet.
whileLeaving((platform, carId) => leavingBy(platform, carId)?.progress === progress.planSent)

/** Refuses a second application that would replace, dispose of or transfer the same vehicle. */
export function checkStays(
  platform: WithTables,
  { carId, carNo }: Pick<SelectableVehicle, 'carId' | 'carNo'>,
  corrected?: Line,
) {
  // The id is made a string because `leavingBy` compares strictly.
  const other = leavingBy(platform, String(carId))
  // For a new application `corrected` is undefined, so any match refuses it. For a correction,
  // only a different line does.
  if (other && other.id !== corrected?.id)
    throw new Refusal(`${carNo}已在申请${other.comes ? '更新' : '处置'}（${other.number}）`)
}

/**
 * Turns one sent line into the fields to store, for filing and for correcting. Details that don't
 * fit the kind are dropped: an addition ignores a sent vehicle id, and a disposal ignores the
 * wanted brand, power and type.
 */
function checkedLine(
  platform: WithTables,
  user: User,
  sent: SentAssetLine,
  corrected?: Line,
): shared.Own<Line> {
  const isPurchase = businessAt(sent.fromWhere) === purchase
  // A purchase without the replacement code counts as an addition, even if the code is missing.
  const isAddition = isPurchase && !isSameValue(sent.orderstatus, orderStatus.replacement)
  const goes = isAddition ? undefined : selectable(platform, shared.ownVehicle(platform, user, sent.carId))
  if (goes) checkStays(platform, goes, corrected)
  // The old vehicle's unit comes first, then the unit sent, then the user's own. For example, a
  // replacement sent with unit B for a vehicle of unit A is stored under A. With `||`, an empty
  // string is passed over as well.
  const unit = organisation(platform, String(goes?.unitId || sent.carUnitId || user.unitId))
  // Checked on the resulting unit, whichever of the three sources it came from.
  if (!maySeeOrg(platform, user)(unit.orgId)) throw new Refusal(`不能为其他单位申请：${unit.orgName}`, 403)
  const { carBrand: brand = '', powerType: power = '', buyCarType: type = '' } = sent
  // The defaults above make missing and empty values alike; a purchase needs all three.
  if (isPurchase && !(brand && power && type)) throw new Refusal('拟购车信息不完整')
  return {
    carUnitId: unit.orgId,
    goes,
    comes: isPurchase ? { brand, power: String(power), type } : undefined,
    keepsPlate: goes && sent.isKeepLicense === '是',
  }
}

const yesOrNo = (isSo: boolean) => (isSo ? '是' : '否')
/**
 * Only the flag '0' means no new energy; every other value counts as new energy.
 */
const runsOnNewEnergy = ({ newEnergyFlag }: SelectableVehicle) => newEnergyFlag !== '0'

/**
 * Builds the client's record from a line. The part for the new vehicle is spread after the old
 * one, so for a replacement `isnewenergy` describes the new vehicle, as 是 or 否. A disposal keeps
 * the code of the old vehicle, where '0' means yes, while in `checkUndo` and `isKeepLicense` '1'
 * means yes.
 */
function read(platform: WithTables, user: User, line: shared.Entry<Line>): AssetLine {
  const { comes, goes } = line
  return {
    ...line.task,
    did: line.id,
    bizid: line.number,
    orgId: line.orgId,
    orgName: line.orgName,
    applyuser: line.applicantId,
    createdate: line.filed,
    flowstatus: line.stage,
    endsttaus: line.progress,
    checkUndo: shared.mayWithdraw(platform, user, line) ? '1' : '0',
    carUnitId: line.carUnitId,
    carUnitName: organisation(platform, line.carUnitId).orgName,
    ...(goes && {
      carId: goes.carId,
      oldcarno: goes.carNo,
      cartype: goes.modelName,
      carbrand: goes.comsolidversion,
      carvin: goes.vin,
      engineNumber: goes.engineid,
      purchaseTime: goes.initalldate,
      carcurmileage: goes.driverMiles,
      assetCardNumber: goes.assetCardNum,
      oldCarNature: goes.vehicleUse,
      carusing: goes.vehicleUse,
      isnewenergy: runsOnNewEnergy(goes) ? '0' : '1',
    }),
    ...(comes && {
      orderstatus: goes ? orderStatus.replacement : orderStatus.addition,
      isKeepLicense: line.keepsPlate ? '1' : '0',
      carmodel: comes.brand,
      powerStr: comes.power,
      powerType: labelOf('powerTypes', comes.power),
      buyCarType: comes.type,
      isnewenergy: yesOrNo(isNewEnergy(comes.power)),
    }),
    replyLetter: line.letter?.annexurl,
    replayLetterName: line.letter?.annexname,
    disposalPlan: line.plan?.annexurl,
    disposalPlanName: line.plan?.annexname,
    ladBill: line.pickUpNote?.annexurl,
    ladBillName: line.pickUpNote?.annexname,
  }
}

/**
 * Lists one business at a time, chosen by the query's `fromWhere`. Each key below is a query
 * parameter with the test a line must pass for it.
 */
function list(platform: WithTables, user: User, listing: shared.Listing, query: Query) {
  const found = shared.find(platform, user, businessAt(query.fromWhere), listing, query, {
    bizid: ({ number }, text) => includes(number, text),
    // An addition has no old plate, so a search by plate never finds it.
    carNo: ({ goes }, text) =>
      Boolean(goes && matchesPlate(platform)({ carId: String(goes.carId), carNo: goes.carNo }, text)),
    orgId: shared.filedIn(platform),
    orgNature: ({ orgId }, code) => isSameValue(organisation(platform, orgId).institutionalnature, code),
    // The code isn't stored but derived from `goes`. The replacement code keeps lines with an old
    // vehicle, and any other code keeps those without one.
    orderStatus: ({ goes }, code) => Boolean(goes) === (code === orderStatus.replacement),
    flowStatus: ({ stage }, code) => stage === code,
    endStatus: ({ progress }, code) => progress === code,
    starTime: shared.filedSince,
    endTime: shared.filedUntil,
  })
  // Pages before converting, so the lookups of units and labels in `read` run only for the rows
  // shown.
  const { data, recordsTotal } = paged(found, query)
  // The client shows `isnewenergy` of a disposal unchanged, so the list needs the label.
  const row = (line: shared.Entry<Line>) => ({
    ...read(platform, user, line),
    ...(!line.comes && { isnewenergy: yesOrNo(runsOnNewEnergy(line.goes!)) }),
  })
  return { data: data.map(row), recordsTotal }
}

export interface Patch extends AssetPapers {
  did: Code
  /**
   * The progress the client wants to reach. Without it, the request only attaches the reply
   * letter.
   */
  endsttaus?: Code
}

interface FollowUp {
  /** The progress required before this step; `undefined` if the step doesn't apply to the line. */
  after(line: Line): string | undefined
  /**
   * Tested in addition to the permission that `patch` requires for every step.
   */
  isFor(user: User, line: shared.Entry<Line>): boolean
  /**
   * Carries out the step and returns the fields to store, if any; `patch` sets the progress
   * itself. It also runs on a retry, so an effect that must happen once needs its own guard.
   */
  take(platform: Platform, line: Line, patch: Patch, user: User): Partial<Line> | void
}

const isHandler = (user: User) => hasRole(user, '业务处理人员')

/** The steps after the approval, by the progress that each one sets. */
const followUps: Record<string, FollowUp> = {
  [progress.planSent]: {
    // An addition has no vehicle to dispose of, so it gets undefined here and skips both plan
    // steps.
    after: ({ goes }) => goes && progress.approved,
    isFor: ({ userId }, { applicantId }) => userId === applicantId,
    take: (_, __, { disposalPlan, disposalPlanName }) => ({ plan: paper(disposalPlan, disposalPlanName) }),
  },
  [progress.planConfirmed]: {
    // Only a line with an old vehicle can reach the required progress, which is why `goes!` holds
    // below.
    after: () => progress.planSent,
    // For a replacement, anyone with the query permission may confirm; a disposal needs a handler.
    isFor: (user, { comes }) => Boolean(comes) || isHandler(user),
    take(platform, { goes, orgId }, _, user) {
      const carId = String(goes!.carId)
      retire(platform, orgId, carId)
      // Other applications about the vehicle can't go on once it has left the fleet.
      endAllAbout(platform, user, carId, whyEnded.disposed)
    },
  },
  [progress.pickedUp]: {
    // A replacement waits until the old vehicle's plan is confirmed, while an addition can be
    // picked up right after approval. A disposal gets undefined, so it never reaches this step.
    after: ({ comes, goes }) => comes && (goes ? progress.planConfirmed : progress.approved),
    isFor: isHandler,
    take(platform, line, { ladBill, ladBillName }) {
      const pickUpNote = paper(ladBill, ladBillName)
      // On a retry the progress is already set, so only the note is replaced. Without this test a
      // second vehicle would be delivered.
      if (line.progress !== progress.pickedUp) {
        // Prefers the fleet of the unit that gets the vehicle and falls back to that of the
        // applicant's unit.
        const fleet = fleetOf(platform, line.carUnitId) ?? fleetOf(platform, line.orgId)!
        const replaced = line.goes && vehicleOnRecord(platform, line.goes.carId)
        deliver(platform, fleet.orgId, line.comes!, replaced, line.keepsPlate)
      }
      return { pickUpNote }
    },
  },
}

/** Attaches the reply letter, or takes a step after the approval. Accepts a retry of the last step. */
export function patch(platform: Platform, user: User, sent: Patch) {
  const line = lineOf(platform, sent.did)
  const { records, functions } = businessOf(line)
  if (sent.endsttaus === undefined) {
    shared.confirmationOf(platform, user, line)
    return void records(platform).change(line.id, { letter: paper(sent.replyLetter, sent.replayLetterName) })
  }
  // The code may arrive as a number, while the steps are keyed by strings.
  const reached = String(sent.endsttaus)
  // `Object.hasOwn` keeps names that every object inherits, such as 'constructor', from being
  // taken for a step.
  const step = Object.hasOwn(followUps, reached) ? followUps[reached] : undefined
  checkPermission(user, functions.query)
  // Accepts the progress just before the step, or the step's own progress for a retry. To pick up
  // an addition, for example, the line must be approved or already picked up.
  if (!step || ![step.after(line), reached].includes(line.progress))
    throw new Refusal('该申请当前不能办理此步骤')
  if (!step.isFor(user, shared.entry(platform, line))) throw new Refusal('没有该操作的权限', 403)
  // True for a first attempt from a progress at which the old vehicle should still be in the
  // fleet. Retries are left out, and so is the pick-up of a replacement, because the vehicle was
  // retired when the plan was confirmed.
  const isLeaving = [progress.approved, progress.planSent].some(
    (now) => now === line.progress && now !== reached,
  )
  if (line.goes && isLeaving && !vehicleOfUnit(platform, line.orgId, String(line.goes.carId)))
    throw new Refusal('车辆已不在申请单位名下', 409)
  // `take` runs before the change, so if it refuses, for example for a missing file, the progress
  // stays as it was.
  records(platform).change(line.id, { ...step.take(platform, line, sent, user), progress: reached })
}

/**
 * Requires an uploaded file; its name may be missing and is then stored as empty.
 */
function paper(annexurl?: string, annexname = ''): AttachmentReference {
  if (!annexurl) throw new Refusal('请上传文件')
  return { annexurl, annexname }
}
