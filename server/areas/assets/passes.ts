import type { PassApplication, PassRow, PassVehicle } from '../../../src/features/assets/passes/records.ts'
import { checkOnce, decide, inBatch } from '../../core/approvals.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { type Call, type Received, withCode200 } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import { includes, page, type Query } from '../../core/queries.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { whoMaySee, withAccess, withPermission } from '../../core/rights.ts'
import type { User } from '../../core/users.ts'
import { noteOutcome } from '../../core/workflow.ts'
import { card } from '../fleet/index.ts'
import { matchesPlate, onPlateChange, vehicles } from '../fleet/vehicles.ts'
import * as shared from './applications.ts'
import { applyType, progressTexts, stage } from './codes.ts'
import { checkHasNoPass, issuePass } from './outcomes.ts'
import type { Code } from '../../../src/outside/backend.ts'

export interface Pass extends shared.Item {
  kind: string
  /** The vehicle's data at the time of filing. Changes of a pass can be filed without a vehicle. */
  vehicle?: PassVehicle & { carid: string }
  /** The vehicle's owner; only the older form asks for it. */
  owner?: string
  passNo?: string
}

export const passes = withAccess(
  defineTable<Pass>('passes', 'id'),
  '申请',
  shared.byApplication,
  shared.byOwnUnit,
)

export const passing = shared.defineBusiness({
  name: '通行证申请',
  prefix: 'TX',
  records: passes,
  count: 'passApproval',
  asksFor: '通行证',
  functions: { apply: '通行证申请', approve: '通行证审批', query: '通行证查询' },
  // Passes can't be rejected: the client sends only "submit" (approve) or "back" (return).
  objections: ['退回'],
  vehicleOf: ({ vehicle }) => vehicle?.carid,
  asks: ({ vehicle }) => ({ 车牌号: vehicle?.carno, 使用人及职务: vehicle?.caruser }),
  confirmed(platform, pass) {
    issuePass(platform, pass.vehicle?.carid, pass.passNo)
    noteOutcome(platform, pass, `通行证号：${pass.passNo}`)
  },
})

onPlateChange((platform, { carId, carNo: carno }) => {
  for (const { id, vehicle } of passes(platform).rows)
    if (vehicle?.carid === carId) passes(platform).change(id, { vehicle: { ...vehicle, carno } })
})

/** One item of a batch request. */
export interface Submission {
  bizid: Code
  taskId: string
  comment?: string
  todo: string
}

export function servePasses(platform: Platform) {
  const { get, post } = platform

  post<PassApplication>(
    '/api/talCarpass/newCarpass',
    withPermission(passing.functions.apply),
    ({ body, user }) => void filePasses(platform, user, body),
    withCode200,
  )
  post<PassApplication>(
    '/api/talCarpass/changeCarpass',
    withPermission(passing.functions.apply),
    ({ body, user }) =>
      void shared.apply(platform, user, passing, headIn(body), [{ kind: applyType.change }]),
    withCode200,
  )
  post(
    '/api/talCarpass/updateOneRecord',
    whoMaySee(passes, 'id'),
    ({ body, user }: Call<PassApplication>, former) => {
      const changes = () =>
        former.vehicle
          ? vehicleForPass(platform, user, { ...former.vehicle, ...body.carlist?.[0] }, former)
          : {}
      shared.applyAgain(platform, user, passing, former, headIn(body), changes)
    },
    withCode200,
  )
  get('/api/talCarpass/getApproveDataList', withPermission(passing.functions.approve), ({ query, user }) =>
    list(platform, user, 'waiting', query),
  )
  get('/api/talCarpass/getApplyDataList', withPermission(passing.functions.query), ({ query, user }) =>
    list(platform, user, 'all', query),
  )

  post<{ data: Submission[] }>(
    '/api/talCarpass/batchSubmit',
    withPermission(passing.functions.approve),
    ({ body, user }) =>
      inBatch(
        platform,
        body.data ?? [],
        ({ bizid }) => passes(platform).find(bizid)?.vehicle?.carno || bizid,
        (submission) => submit(platform, user, submission),
      ),
    withCode200,
  )
  post<{ txid: Code; txcard: string }>(
    '/api/talCarpass/confirm',
    whoMaySee(passes, 'txid'),
    ({ body, user }) => confirmPass(platform, user, body.txid, body.txcard),
    withCode200,
  )
}

type Filed = Received<
  Pick<PassApplication, 'liaisonman' | 'liaisonphone' | 'multifiles'> & { carlist: Partial<PassVehicle>[] }
>

export function filePasses(platform: Platform, user: User, sent: Filed) {
  const kind = applyType.new
  const own = (sent.carlist ?? []).map((vehicle) => ({
    kind,
    ...vehicleForPass(platform, user, vehicle, { kind }),
  }))
  return shared.apply(platform, user, passing, headIn(sent), own)
}

const headIn = (sent: Filed) => ({
  contact: sent.liaisonman,
  phone: sent.liaisonphone,
  letters: sent.multifiles ?? [],
})

/** Checks the vehicle of a new or corrected application, and returns the fields to store. */
export function vehicleForPass(
  platform: WithTables,
  user: User,
  { carid, caruser = '' }: Partial<PassVehicle>,
  pass: Pick<Pass, 'kind'> & Partial<Pass>,
): Pick<Pass, 'vehicle' | 'owner'> {
  const vehicle = card(platform, shared.ownVehicle(platform, user, carid))
  checkOnce(platform, '通行证', vehicle.carId, vehicle.carNo, pass)
  if (pass.kind === applyType.new) checkHasNoPass(vehicle)
  return {
    // The owner was entered for the former vehicle, so it is dropped if the vehicle changes.
    owner: pass.vehicle?.carid === vehicle.carId ? pass.owner : undefined,
    vehicle: {
      carid: vehicle.carId,
      carno: vehicle.carNo,
      unitName: vehicle.unitName,
      caruser,
      cartype: vehicle.tcarModelIdStr,
      brand: vehicle.comsolidversion,
      discharge: vehicle.carowner,
    },
  }
}

export function submit(platform: Platform, user: User, { bizid, taskId, comment, todo }: Submission) {
  const pass = passes(platform).get(bizid)
  if (pass.stage === stage.confirmation) throw new Refusal('该申请已到确认环节')
  decide(platform, user, pass, { taskId, comment, lineKey: todo === 'submit' ? '通过' : '退回' })
}

export function confirmPass(platform: Platform, user: User, id: Code, passNo: string) {
  const pass = passes(platform).get(id)
  const { taskId } = shared.confirmationOf(platform, user, pass)
  if (!passNo?.trim()) throw new Refusal('请输入通行证号')
  checkPassNo(platform, passNo, pass.vehicle?.carid)
  decide(platform, user, pass, { taskId, lineKey: '通过', comment: '确认' }, { passNo })
}

export const kindOf = ({ kind }: Pick<Pass, 'kind'>) => (kind === applyType.change ? '变更' : '新增')

/** Finds a pass number among the changes filed without a vehicle. `vehicles` contains all others. */
const changeWith = (platform: WithTables, passNo: string) =>
  passes(platform).rows.find((pass) => pass.passNo === passNo && !pass.vehicle)

/** Refuses a pass number that another vehicle or application already has. */
export function checkPassNo(platform: WithTables, passNo: string, carId?: string) {
  const holder = vehicles(platform)
    .by('passNo', passNo)
    .find((other) => other.carId !== carId)
  const given = holder?.carNo ?? changeWith(platform, passNo)?.id
  if (given) throw new Refusal(`该通行证号已发给${given}`)
}

/** Returns the first unused pass number from 省直6001 on. */
export function freePassNo(platform: WithTables) {
  let number = 6001
  const isGiven = (passNo: string) =>
    vehicles(platform).by('passNo', passNo).length > 0 || changeWith(platform, passNo)
  while (isGiven(`省直${number}`)) number++
  return `省直${number}`
}

/** List filter: matches a part of the plate. */
export const named =
  (platform: WithTables) =>
  ({ vehicle }: Pick<Pass, 'vehicle'>, text: string) =>
    Boolean(vehicle && matchesPlate(platform)({ carId: vehicle.carid, carNo: vehicle.carno }, text))

function list(platform: WithTables, user: User, listing: shared.Listing, query: Query) {
  const found = shared.find(platform, user, passing, listing, query, {
    applyId: ({ id }, text) => includes(id, text),
    carNo: named(platform),
    departmentId: shared.filedIn(platform),
    state: ({ stage }, code) => stage === code,
    lcstate: ({ progress }, code) => progress === code,
    startTime: shared.filedSince,
    endTime: shared.filedUntil,
  })
  const data = page(found, query.pageNum, query.pageSize, 1).map((pass): PassRow => ({
    ...pass.vehicle,
    id: pass.id,
    applyuserid: pass.applicantId,
    txcard: pass.passNo,
    groupname: pass.orgName,
    liaisonman: pass.contact,
    liaisonphone: pass.phone,
    applytype: pass.kind,
    applytypename: kindOf(pass),
    applydate: pass.filed.slice(0, 16),
    state: labelOf('applicationStages', pass.stage),
    lcstate: progressTexts[pass.progress],
    multifiles: pass.letters,
    taskDTO: pass.task,
  }))
  return { data, totalSize: found.length }
}
