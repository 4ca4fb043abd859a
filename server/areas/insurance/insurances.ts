import dayjs from 'dayjs'
import { defineApproval } from '../../core/approvals.ts'
import type { Platform } from '../../core/platform.ts'
import { defineTable, type WithTables } from '../../core/records.ts'
import { byOrganisation, withAccess } from '../../core/rights.ts'
import { currentTask, instances, tasks } from '../../core/workflow.ts'
import { whyPointless } from '../fleet/vehicles.ts'
import { applicantsNode, insuranceStatus } from './codes.ts'

export interface Premium {
  name: string
  cents: number
  /** Whether the insurer also pays the deductible (不计免赔). */
  isWaived: boolean
}

export interface Policy {
  from: string
  until: string
  residualCents: number
  memo: string
  compulsoryNo: string
  compulsoryCents: number
  commercialNo: string
  commercial: Premium[]
  /** Time of the first entry. Corrections don't extend the period for the rating. */
  enteredTime: string
}

/** An application to insure one vehicle for one term. The approval's tasks contain the opinions. */
export interface Application {
  id: string
  processInstanceId: string
  status: number
  /** The vehicle's unit. */
  orgId: string
  applicantId: string
  applyTime: string
  phone: string
  remark: string
  carId: string
  /** Id of the insurer: first the applicant's choice, later the designated one. */
  insurerId?: string
  policy?: Policy
  rating?: { stars: number; comment: string }
}

/** The stored applications. Lists and reports read their current status through `withCurrentStatus`. */
export const insurances = withAccess(defineTable<Application>('insurances', 'id'), '申请', byOrganisation)

export const leadersNode = '领导审批'
export const designationNode = '选择保险公司'

export const insuring = defineApproval<Application, 'status'>({
  name: '保险申请',
  records: insurances,
  count: 'insuranceApproval',
  start: '保险申请',
  isRecordedLater: true,
  first: leadersNode,
  nodes: {
    [leadersNode]: {
      decides: { role: '单位审批人', in: 'unit' },
      status: { status: insuranceStatus.filed },
      lines: [
        { name: '同意', to: designationNode },
        { name: '驳回', to: applicantsNode },
      ],
    },
    [designationNode]: {
      decides: { role: '业务处理人员', in: 'province' },
      status: { status: insuranceStatus.approved },
      lines: [{ name: '提交' }],
    },
    [applicantsNode]: {
      decides: 'applicant',
      status: { status: insuranceStatus.rejected },
      lines: [{ name: '提交', to: leadersNode }],
    },
  },
  approved: { status: insuranceStatus.designated },
  subject: ({ carId }) => carId,
  pointless: { status: insuranceStatus.rejected },
  formValues: ({ carId, phone, insurerId, remark }) => ({
    车辆: carId,
    联系人手机号: phone,
    保险公司: insurerId,
    备注: remark,
  }),
})

export const lastDecisionAt = (platform: WithTables, { processInstanceId }: Application, at: string) =>
  tasks(platform)
    .by('processInstanceId', processInstanceId)
    .findLast(({ node, line }) => node === at && line)

const daysToRate = 5

/**
 * Derives the status from the open task, because the client writes the record only after completing the task.
 * Insurers without a rating after five days get five stars.
 */
export function withCurrentStatus(platform: Platform, application: Application): Application {
  const { unrecorded } = instances(platform).get(application.processInstanceId)
  const task = currentTask(platform, application.processInstanceId) ?? tasks(platform).find(unrecorded)
  if (task) return { ...application, ...insuring.nodes[task.node].status }
  const { policy, rating } = application
  if (application.status === insuranceStatus.designated && whyPointless(platform, application))
    return { ...application, status: insuranceStatus.rejected }
  const isOverdue =
    policy && !rating && dayjs(policy.enteredTime).add(daysToRate, 'day').isBefore(platform.now())
  return isOverdue
    ? { ...application, status: insuranceStatus.rated, rating: { stars: 5, comment: '' } }
    : application
}
