/*
 * Runs applications for vehicle passes from filing to the issued number, and serves the lists and
 * decisions around them. One request becomes one record per vehicle in `pelPasses`, each with its
 * own approval process. `decidePelPass` moves a record through the three review stages, and
 * `confirmPelPass` closes the fourth with the pass number, whose effect `issue` then writes to the
 * vehicle. While a process is open, `STATE` holds the code of the waiting stage; both outcomes
 * empty it and leave the result in `LCSTATE`.
 */
import dayjs from 'dayjs'
import type {
  CarEntry,
  HeadEntry,
  IssuedPass,
  PassCar,
  PassOpinion,
  PelPassApplication,
  PelPassRecord,
} from '../../../src/features/pel/passes/records.ts'
import type { ItemDecision } from '../../../src/features/pel/approvalItems.ts'
import type { Code } from '../../../src/outside/backend.ts'
import { checkOnce, decide, decideAll, defineApproval, startApproval, tasksOf } from '../../core/approvals.ts'
import { dictionary, labelOf } from '../../core/dictionaries.ts'
import type { Call, Received } from '../../core/endpoints.ts'
import { unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import {
  filter,
  type Filters,
  includes,
  isSameValue,
  notAfter,
  notBefore,
  type Query,
} from '../../core/queries.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import {
  byOrganisation,
  everybody,
  visibleRecords,
  whoMaySee,
  withAccess,
  withPermission,
} from '../../core/rights.ts'
import type { Role } from '../../core/roles.ts'
import type { User } from '../../core/users.ts'
import { currentTask, noteOutcome, tasks } from '../../core/workflow.ts'
import { checkHasNoPass, issuePass, vehicleOfUnit } from '../assets/outcomes.ts'
import { checkPassNo } from '../assets/passes.ts'
import { onPlateChange, vehicleOfPlate, vehicles } from '../fleet/vehicles.ts'
import { confirmation, pelApplyType } from './codes.ts'
import { pelPage } from './pages.ts'

/** One vehicle of an application, with its own approval process. */
interface Pass extends PelPassRecord {
  ID: string
  STATE: string
  carId: string
  orgId: string
  filed: string
  processInstanceId: string
}
export const pelPasses = withAccess(defineTable<Pass>('pelPasses', 'ID'), '申请', byOrganisation)

/**
 * Taken by position, so the first three entries of the dictionary must stay in this order.
 */
const [underWay, passed, rejected] = dictionary('pelPassStatuses').map(({ dicValue }) => String(dicValue))
const rejection = { STATE: '', LCSTATE: rejected }

/**
 * Builds one review stage, which passes on to the stage `to` or ends the process. `decidePelPass`
 * chooses a line by its name, so both names must match the ones there.
 */
const waitsFor = (role: Role, STATE: string, to: string) => ({
  decides: { role, in: 'province' as const },
  status: { STATE },
  lines: [
    { name: '通过', to },
    { name: '驳回', status: rejection },
  ],
})

/**
 * `STATE` follows the stage: an application waits at '5', and each 通过 moves it on to '6', '7' and
 * then the confirmation code. A 驳回 at any of the first three ends it at once. The confirmation
 * stage has a single line, so it can't be rejected.
 */
const approval = defineApproval<Pass, 'STATE'>({
  name: '公务用车通行证',
  start: '通行证申请',
  first: '业务处理人员审批',
  records: pelPasses,
  nodes: {
    业务处理人员审批: waitsFor('业务处理人员', '5', '业务审核'),
    业务审核: waitsFor('业务审核员', '6', '业务审批'),
    业务审批: waitsFor('业务审批人', '7', '业务处理人员确认'),
    业务处理人员确认: {
      decides: { role: '业务处理人员', in: 'province' },
      status: { STATE: confirmation },
      lines: [{ name: '确认', effect: issue }],
    },
  },
  approved: { STATE: '', LCSTATE: passed },
  // The same vehicle id and the same word as in `asksFor` go to `checkOnce` when an application is
  // filed, so change them together.
  subject: ({ carId }) => carId,
  asksFor: '通行证',
  pointless: rejection,
})

// Applications keep copies of plates, which would go stale when a vehicle gets a new one.
onPlateChange((platform, { carId, carNo }) => {
  for (const { ID } of pelPasses(platform).by('carId', carId))
    pelPasses(platform).change(ID, { CARNO: carNo })
  // `OLDAPPLYID` holds the id of the vehicle that gives up its pass, not the id of an application,
  // so it can be looked up by `carId`.
  for (const { ID } of pelPasses(platform).by('OLDAPPLYID', carId))
    pelPasses(platform).change(ID, { CARNOCHANGE: carNo })
})

/** Gives the pass number to the vehicle, and removes it from any other. */
function issue(platform: Platform, pass: Pass) {
  const { CORRCARD, carId } = pass
  // Calling `issuePass` without a number takes the pass away. This must come before the next call,
  // or the loop would find the new holder too and strip it again.
  for (const former of vehicles(platform).by('passNo', CORRCARD)) issuePass(platform, former.carId)
  issuePass(platform, carId, CORRCARD)
  noteOutcome(platform, pass, `通行证号：${CORRCARD}`)
}

export function servePelPasses(platform: Platform) {
  const { pel } = platform

  // `APPLYTYPE` comes after the body in the spread, so the path decides the type, whatever the
  // client sent.
  pel<PelPassApplication>(
    'passCheck/addPassCheck',
    withPermission('通行证申请'),
    ({ user, body }) => void filePelPasses(platform, user, { ...body, APPLYTYPE: pelApplyType.new }),
  )
  pel<PelPassApplication>(
    'passCheck/changePassCheck',
    withPermission('通行证申请'),
    ({ user, body }) => void filePelPasses(platform, user, { ...body, APPLYTYPE: pelApplyType.change }),
  )
  pel<Query>('passCheck/queryCorrCareList', withPermission('通行证申请'), ({ user, body }) => {
    // Issued passes are read from the vehicles, not from the applications, so passes that were
    // never applied for here appear as well. The search text may match the plate or the pass
    // number.
    const issued = vehicles(platform).rows.filter(
      ({ carId, carNo, passNo }) =>
        passNo &&
        vehicleOfUnit(platform, user.unitId, carId) &&
        [carNo, passNo].some((text) => includes(text, (body.CORRCARD ?? '').trim())),
    )
    // `ID` is the id of the vehicle, which is what `changed` expects to get back as `OLDAPPLYID`.
    const rows = issued.map(({ carId, carNo, passNo, orgId, tCarModelId }): IssuedPass => ({
      ID: carId,
      CORRCARD: passNo!,
      CARNO: carNo,
      GROUPNAME: unitOf(platform, orgId).orgName,
      CARTYPE: labelOf('vehicleTypes', tCarModelId),
    }))
    return { object: pelPage(rows, body) }
  })

  pel<Query>('passCheck/queryPassCheckListForApproval', everybody, ({ user, body }) => {
    const waiting = tasksOf(platform, user, [approval], 'open').map(({ record }) => record as Pass)
    return list(waiting, body)
  })
  pel('passCheck/queryPassCheckList', visibleRecords(pelPasses), ({ body }: Call<Query>, passes) =>
    list(passes, body),
  )

  // `body.STATE` is the stage that the client had on screen. `taskOf` compares it with the current
  // one, so a decision meant for one stage can't land on the next.
  pel<PelPassRecord & ItemDecision>(
    'passCheck/approvalPassCheck',
    whoMaySee(pelPasses, 'ID'),
    ({ user, body }) => void decidePelPass(platform, user, body.ID, body, body.STATE),
  )
  // No stage is handed over for a batch, so `taskOf` checks just that a task is open and that it
  // belongs to the user.
  pel<ItemDecision & { IDS?: Code[] }>(
    'passCheck/approvalPassCheckBatch',
    withPermission('通行证审批'),
    ({ user, body }) =>
      decideAll(
        platform,
        body.IDS ?? [],
        (id) => pelPasses(platform).get(id).CARNO,
        (id) => decidePelPass(platform, user, id, body),
      ),
  )
  pel<PelPassRecord>('passCheck/confirmPassCheck', whoMaySee(pelPasses, 'ID'), ({ user, body }) =>
    confirmPelPass(platform, user, body.ID, body.CORRCARD),
  )
  pel('passCheck/queryOpinionList', whoMaySee(pelPasses, 'APPLYCARID'), (_, { ID, processInstanceId }) => {
    // Open tasks have no `endTime` yet. The filing step is left out because its name is not among
    // the nodes.
    const decisions = tasks(platform)
      .by('processInstanceId', processInstanceId)
      .filter(({ endTime, node }) => endTime && node in approval.nodes)
    // 通过 and 确认 both give '0'; 驳回 and a missing line give '1'.
    return {
      listData: decisions.map(({ node, line, comment, endTime }): PassOpinion => ({
        APPLYCARID: ID,
        APPROVALLEVEL: approval.nodes[node].status.STATE,
        APPROVALLEVELSTR: `待${node}`,
        RESULT: line && line !== '驳回' ? '0' : '1',
        // A step without a `line` ended the process early, for the reason in its comment.
        RESULTSTR: line ?? '已终止',
        OPINION: comment,
        APPROVALDATESTR: endTime!.slice(0, 16),
      })),
    }
  })
}

/** Copies only the named fields, as strings. */
const pick = <Entry extends string>(sent: Partial<Record<Entry, unknown>>, names: Entry[]) =>
  Object.fromEntries(names.map((name) => [name, String(sent[name] ?? '')])) as Record<Entry, string>
/**
 * Fields of the request that are copied to each of its records. Names outside these lists, such as
 * `LCSTATE` or `orgId`, are dropped, so a client can't set them.
 */
const headNames: HeadEntry[] = [
  'CHARGELEADER',
  'LIAISONMAN',
  'LIAISONPHONE',
  'ADMINISTRAYTOR',
  'ADMINISTRAYTORDUTY',
  'ADMINISTRAYTORPHONE',
  'POSTCODE',
  'CARMANAGE',
  'CARMANAGEDUTY',
  'CARMANAGEPHONE',
  'FAX',
]
const carNames: CarEntry[] = ['CARNO', 'CAROWNER', 'CARUSER', 'BRAND', 'CARTYPE']

/**
 * Files one application per vehicle, all or none: every vehicle is looked up and checked before
 * the first process starts, so a refusal leaves no half-filed request behind.
 */
export function filePelPasses(platform: Platform, user: User, sent: Received<PelPassApplication>) {
  if (!sent.LIST?.length) throw new Refusal('车辆信息不能为空！')
  const filed = platform.time()
  const unit = unitOf(platform, user.orgId)
  const head = {
    ...pick(sent, [...headNames, 'APPLYTYPE', 'APPLYREASON', 'FILE', 'FILETABLE']),
    GROUPNAME: unit.orgName,
    LCSTATE: underWay,
    orgId: user.unitId,
    filed,
  }
  // `change` is spread after the client's fields so that the values read from the current holder
  // win.
  const cars = sent.LIST.map((car) => {
    const change = sent.APPLYTYPE === pelApplyType.change ? changed(platform, user, car) : undefined
    const vehicle = ownVehicle(platform, user, car.CARNO)
    // A new application has no `change`, so any pass on the vehicle leads to the check. In a
    // change, the vehicle may already hold the very number being changed, but no other.
    if (vehicle.passNo !== change?.CORRCARD) checkHasNoPass(vehicle)
    return { ...pick(car, [...carNames, 'DISCHARGE']), ...change, carId: vehicle.carId }
  })
  checkCars(platform, cars)
  return cars.map((car) => {
    // A filing date of 2026-03-04 gives the prefix TXZ260304. With the date in front, `list` can
    // sort by `ID` to get the newest first.
    const ID = nextKey(platform, `TXZ${filed.slice(2, 10).replaceAll('-', '')}`, 3)
    return startApproval(platform, user, approval, { ...head, ...car, ID })
  })
}

/** Refuses a vehicle or pass that has an open application, because the second one would undo the first. */
function checkCars(platform: WithTables, cars: Pick<Pass, 'carId' | 'CARNO' | 'OLDAPPLYID' | 'CORRCARD'>[]) {
  // `filter` returns a new array, so the `push` below doesn't touch the table. Adding each car
  // lets two vehicles of one request that ask for the same old pass collide just like an open
  // application would.
  const named: typeof cars = pelPasses(platform).rows.filter(({ LCSTATE }) => LCSTATE === underWay)
  if (new Set(cars.map(({ carId }) => carId)).size < cars.length) throw new Refusal('同一车辆不能重复申请')
  for (const car of cars) {
    checkOnce(platform, '通行证', car.carId, car.CARNO!)
    if (car.OLDAPPLYID && named.some(({ OLDAPPLYID }) => OLDAPPLYID === car.OLDAPPLYID)) {
      throw new Refusal(`通行证${car.CORRCARD}已有变更申请正在办理`, 409)
    }
    named.push(car)
  }
}

/**
 * A plate that doesn't exist and a plate of another unit get the same refusal.
 */
function ownVehicle(platform: WithTables, user: User, plate: string) {
  const found = vehicleOfPlate(platform, plate)
  const vehicle = found && vehicleOfUnit(platform, user.unitId, found.carId)
  if (!vehicle) throw new Refusal(`${plate}不是本单位的车辆`)
  return vehicle
}

/** Reads the pass to change from its vehicle. Refuses if the number that the client sent is outdated. */
function changed(platform: WithTables, user: User, { OLDAPPLYID, CORRCARD }: PassCar) {
  const holder = vehicleOfUnit(platform, user.unitId, String(OLDAPPLYID))
  if (!holder?.passNo || holder.passNo !== CORRCARD)
    throw new Refusal(`通行证${CORRCARD ?? ''}已变更，请重新选择`)
  // `CARNOCHANGE` is the plate that holds the pass now; `CARNO` of the application is the plate
  // that will receive it.
  return { OLDAPPLYID: holder.carId, CORRCARD, CARNOCHANGE: holder.carNo }
}

const filters: Filters<Pass> = {
  ID: ({ ID }, text) => includes(ID, text),
  CARNO: ({ CARNO }, text) => includes(CARNO, text),
  groupName: ({ GROUPNAME }, name) => GROUPNAME === name,
  STATE: ({ STATE }, code) => isSameValue(STATE, code),
  LCSTATE: ({ LCSTATE }, code) => isSameValue(LCSTATE, code),
  STARTDATE: ({ filed }, day) => notBefore(filed, day),
  ENDDATE: ({ filed }, day) => notAfter(filed, day),
}

function list(passes: Pass[], query: Query) {
  const newest = filter(passes, query, filters).sort((one, other) => other.ID.localeCompare(one.ID))
  // `filed` is stored as text, while the client gets the filing time in milliseconds.
  const rows = newest.map((pass): PelPassRecord => ({ ...pass, APPLYDATE: dayjs(pass.filed).valueOf() }))
  return { object: pelPage(rows, query) }
}

/** Returns the id of the user's open task. Refuses if the stage has changed since the client loaded it. */
function taskOf(platform: WithTables, user: User, { processInstanceId, STATE }: Pass, shown: Code = STATE) {
  // A finished process has no current task. An omitted `shown` defaults to the record's own stage,
  // so that comparison then can't fail.
  const task = currentTask(platform, processInstanceId)
  if (!task || !isSameValue(STATE, shown)) throw new Refusal('该申请已处理', 409)
  if (!task.handlers.includes(user.userId)) throw new Refusal('该申请当前不由您处理', 403)
  return task.taskId
}

export function decidePelPass(
  platform: Platform,
  user: User,
  id: Code,
  { RESULT, OPINION: comment }: ItemDecision,
  shown?: Code,
) {
  const pass = pelPasses(platform).get(id)
  // The confirmation stage has neither 通过 nor 驳回 and needs a pass number, so it has to go through
  // `confirmPelPass`.
  if (pass.STATE === confirmation) throw new Refusal('该申请已到确认环节')
  const taskId = taskOf(platform, user, pass, shown)
  // Any `RESULT` other than '0' counts as a rejection.
  decide(platform, user, pass, { taskId, lineKey: isSameValue(RESULT, '0') ? '通过' : '驳回', comment })
}

export function confirmPelPass(platform: Platform, user: User, id: Code, sent?: string) {
  const pass = pelPasses(platform).get(id)
  // Passing the confirmation code as the shown stage refuses applications that are still under
  // review.
  const taskId = taskOf(platform, user, pass, confirmation)
  const isNew = pass.APPLYTYPE === pelApplyType.new
  // A change keeps the number that was stored when it was filed, and a number sent along is
  // ignored. That number is still on the old vehicle, so `checkPassNo` runs for new passes alone.
  const CORRCARD = isNew ? sent?.trim() : pass.CORRCARD
  if (!CORRCARD) throw new Refusal('请输入通行证号！')
  if (isNew) checkPassNo(platform, CORRCARD, pass.carId)
  // The number goes along with the decision because `issue` reads it from the record, and a new
  // application has none until now.
  decide(platform, user, pass, { taskId, lineKey: '确认' }, { CORRCARD })
}
