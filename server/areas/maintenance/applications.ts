/*
 * Takes applications for vehicle maintenance from filing to the leader's decision and lists them.
 * A form is validated by `applied` before it starts the process described in `approval`. Later
 * changes arrive at one endpoint, where `writeOutcome` either files a returned application again
 * or records a decision. Readers get records through `withCurrentData`, which lays the present
 * state over the stored one without saving it, so lists and filters have to work on its result.
 */
import type {
  LastShop,
  Maintenance,
  MaintenanceForm,
  MaintenanceRow,
} from '../../../src/features/maintenance/records.ts'
import { defineApproval, recordDecision, resubmit, startApproval, tasksOf } from '../../core/approvals.ts'
import { organisation } from '../../core/organisation.ts'
import type { Call } from '../../core/endpoints.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, isSameValue, notAfter, notBefore, paged, type Query } from '../../core/queries.ts'
import { defineTable, nextKeyOfDay, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import {
  byOrganisation,
  everybody,
  visibleRecords,
  whoMaySee,
  withAccess,
  withPermission,
} from '../../core/rights.ts'
import { maySeeOrg, type User } from '../../core/users.ts'
import { endComment } from '../../core/workflow.ts'
import { applyingUnit, matchesPlate, vehicleOnRecord, vehicles, whyPointless } from '../fleet/vehicles.ts'
import { maintenanceStatus, maintenanceStatusNames } from './codes.ts'

export interface FiledMaintenance extends Maintenance {
  /** The vehicle's unit. */
  orgId: string
  /**
   * Id of the applicant, by which the last workshop is looked up.
   */
  createby: string
  processInstanceId: string
}

export const maintenances = withAccess(
  defineTable<FiledMaintenance>('maintenances', 'bizid'),
  '申请',
  byOrganisation,
)

/**
 * An application moves between two nodes: the leader's "驳回" sends it to the applicant, whose "提交"
 * sends it back. "同意" names no next node, so it ends the process with the approved status. The
 * task is completed before the record is written, which `writeOutcome` does afterwards.
 */
const approval = defineApproval<FiledMaintenance, 'status'>({
  name: '维保申请',
  records: maintenances,
  count: 'maintenanceApproval',
  start: '维保申请',
  isRecordedLater: true,
  first: '领导审批',
  nodes: {
    领导审批: {
      decides: { role: '单位审批人', in: 'unit' },
      status: { status: maintenanceStatus.filed },
      lines: [{ name: '同意' }, { name: '驳回', to: '申请人修改' }],
    },
    申请人修改: {
      decides: 'applicant',
      status: { status: maintenanceStatus.returned },
      lines: [{ name: '提交', to: '领导审批' }],
    },
  },
  approved: { status: maintenanceStatus.awaitsBudget },
  subject: ({ carid }) => carid,
  pointless: { status: maintenanceStatus.returned },
  formValues: (record) => ({
    车辆: record.carid,
    申请类型: record.ordertype,
    仪表盘里程: record.curmileage,
    故障描述: record.wrongdesc,
    维修时间: [record.repairbegin, record.repairend],
    送修人: [record.drivername, record.driverphone],
    汽修厂: record.repaircompanyname,
  }),
})

export function fileMaintenance(platform: Platform, user: User, form: Partial<MaintenanceForm>) {
  // `applied` runs first, so a refused form throws before a key is requested. Key and applicant
  // are set here and never come from the form.
  return startApproval(platform, user, approval, {
    ...applied(platform, user, form),
    bizid: nextKeyOfDay(platform, 'WB'),
    createby: user.userId,
  })
}

/**
 * Whatever else a client sends, such as a status or an opinion, is dropped. A new field of the
 * form has to be added here, or it is silently lost.
 */
const applicantFields = [
  'ordertype',
  'wrongdesc',
  'repairbegin',
  'repairend',
  'carid',
  'carno',
  'carmodel',
  'carbrand',
  'curmileage',
  'driverid',
  'drivername',
  'driverphone',
  'repaircompanyid',
  'repaircompanyname',
  'repaircompanyphone',
  'repaircompanyaddress',
] as const
type ApplicantFields = Record<(typeof applicantFields)[number], string>

/** Validates the form, and returns only the fields that an applicant may write. */
function applied(platform: WithTables, user: User, sent: Partial<Maintenance>) {
  // Missing values become empty strings, so the checks below can treat each field as text.
  const form = Object.fromEntries(
    applicantFields.map((name) => [name, String(sent[name] ?? '')]),
  ) as ApplicantFields
  const vehicle = vehicles(platform).find(form.carid)
  if (!vehicle) throw new Refusal('请选择车辆')
  if (!maySeeOrg(platform, user)(vehicle.orgId)) throw new Refusal(`${vehicle.carNo}不是本单位的车辆`, 403)
  // Accepts whole numbers above zero without leading zeros: "12000" passes, while "0", "012" and
  // "12.5" are refused.
  if (!/^[1-9]\d*$/.test(form.curmileage)) throw new Refusal('仪表盘里程不正确')
  // Compares the times as text, which needs the same zero-padded format on both sides. Equal times
  // are refused, and so is a missing end, which sorts before any beginning.
  if (!form.repairbegin || form.repairend <= form.repairbegin) throw new Refusal('送修时间不正确')
  if (!form.wrongdesc || !form.drivername || !form.repaircompanyname) throw new Refusal('申请信息不完整')
  const { orgId, orgName } = applyingUnit(platform, vehicle)
  const unit = { orgId, orgpid: orgId, orgname: orgName }
  // Unit and plate come from the platform's own records and replace what the form says. An order
  // type other than "1" is stored as 2.
  return { ...form, ...unit, carno: vehicle.carNo, ordertype: form.ordertype === '1' ? 1 : 2 }
}

/** Writes the record after its task was completed, either by the applicant or by the leader. */
export function writeOutcome(platform: Platform, user: User, record: FiledMaintenance, sent: Maintenance) {
  // The status in the request tells the two cases apart: an applicant sends the filed status
  // again, a leader does not. Filing again blanks the previous decision, which would otherwise
  // stand beside the corrected application.
  if (isSameValue(sent.status, maintenanceStatus.filed)) {
    return resubmit(platform, user, record, {
      ...applied(platform, user, sent),
      ...decision('', '', '', ''),
    })
  }
  const opinion = String(sent.firstApprovalopinions ?? '')
  return recordDecision(platform, user, record, decision(user.name, user.mobile, platform.time(), opinion))
}

/**
 * The arguments are all strings, so the compiler does not notice a wrong order. The field
 * `secondApprovalopinions` holds the leader's mobile number, not an opinion.
 */
const decision = (name: string, mobile: string, time: string, opinion: string) => ({
  captainname: name,
  secondApprovalopinions: mobile,
  captainconfirmdate: time,
  firstApprovalopinions: opinion,
})

/** Adds the vehicle's current plate and, if the application ended early, the reason. */
export function withCurrentData(platform: WithTables, record: FiledMaintenance): FiledMaintenance {
  const { carid: carId, orgId } = record
  // Only approved applications are checked for having become pointless. Such a record is shown as
  // returned, and this reason takes precedence over the comment with which the process ended.
  const whyUnused =
    record.status === maintenanceStatus.awaitsBudget ? whyPointless(platform, { carId, orgId }) : undefined
  const whyEnded = whyUnused ?? endComment(platform, record.processInstanceId)
  // The later entries replace stored values, so their order matters. A reason takes the place of
  // the leader's opinion and clears name, number and time, since it is not the leader's decision.
  return {
    ...record,
    ...(whyUnused && { status: maintenanceStatus.returned }),
    carno: vehicleOnRecord(platform, record.carid).carNo,
    ...(whyEnded && decision('', '', '', whyEnded)),
  }
}

/** Pads a date: "2024-3-5" becomes "2024-03-05". */
const padded = (time: string) => time.replace(/-(\d)\b/g, '-0$1')

/**
 * Current data is added before filtering, so a search by status or plate finds what the list will
 * show, not what was stored.
 */
const matching = (platform: WithTables, records: readonly FiledMaintenance[], query: Query) =>
  filter(
    records.map((record) => withCurrentData(platform, record)),
    query,
    {
      bizid: ({ bizid }, text) => includes(bizid, text),
      carno: ({ carid: carId, carno: carNo }, text) => matchesPlate(platform)({ carId, carNo }, text),
      orgName: ({ orgname }, text) => includes(orgname, text),
      status: (record, code) => isSameValue(record.status, code),
      orgType: ({ orgId }, code) => isSameValue(organisation(platform, orgId).institutionalnature, code),
      // Together the two limits find repairs that overlap the period: one from 1 to 6 March
      // matches a search from 5 to 10 March. Dates are padded because "2024-3-5" would sort after
      // "2024-03-10" as text.
      startTime: ({ repairend }, first) => notBefore(repairend, padded(first)),
      endTime: ({ repairbegin }, last) => notAfter(repairbegin, padded(last)),
    },
  )

function rowOf({ bizid, status, carno, carbrand, repairbegin, repairend }: FiledMaintenance): MaintenanceRow {
  return { bizid, statusName: maintenanceStatusNames[status], carno, vin: carbrand, repairbegin, repairend }
}

export function serveMaintenances(platform: Platform) {
  platform.fields({ repairbegin: 'time', repairend: 'time', curmileage: 'amount' })
  const { get, post, put } = platform

  post<MaintenanceForm>('/api/createTalMaintenanceApplys', withPermission('维保申请'), ({ body, user }) => ({
    data: fileMaintenance(platform, user, body),
  }))
  get('/api/talMaintenanceApplys/:bizid', whoMaySee(maintenances, 'bizid'), (_, record) =>
    withCurrentData(platform, record),
  )
  // Serves both the applicant who files again and the leader who decides.
  put(
    '/api/talMaintenanceApplys',
    whoMaySee(maintenances, 'bizid'),
    ({ body, user }: Call<Maintenance>, record) => writeOutcome(platform, user, record, body),
  )

  get('/api/approvalMaintenanceApplyList', everybody, ({ query, user }) => {
    const which = query.newStatus === '1' ? 'done' : 'open'
    // Each record is filtered in a list of its own, which yields one row or none. That keeps the
    // row together with its task; filtering all records at once would lose the link.
    const rows = tasksOf(platform, user, [approval], which).flatMap(
      ({ record, task: { taskId, processInstanceId } }) =>
        matching(platform, [record], query).map((found) => ({
          ...rowOf(found),
          ...(which === 'open' && { taskId }),
          processInstanceId,
        })),
    )
    return paged<MaintenanceRow>(rows, query)
  })

  // Reverses the order of the records, so that those added last come first.
  get('/api/normalMaintenanceApplyList', visibleRecords(maintenances, '维保查询'), ({ query }, records) => {
    const rows = matching(platform, records.reverse(), query).map((record) => ({
      ...rowOf(record),
      status: record.status,
      orgName: record.orgname,
      repaircompanyname: record.repaircompanyname,
    }))
    return paged<MaintenanceRow>(rows, query)
  })

  get('/api/getTalRepairbyName/:user', everybody, ({ user }): { data: LastShop } => {
    // The last record added by the signed-in user counts; the name in the path is not read.
    // Without an earlier application the three fields stay undefined.
    const last = maintenances(platform).by('createby', user.userId).at(-1)
    return {
      data: {
        repairName: last?.repaircompanyname,
        repairPhone: last?.repaircompanyphone,
        repairAddress: last?.repaircompanyaddress,
      },
    }
  })
}
