/*
 * Serves decisions on batches of adjustments and purchases, passes decided applications to leaders
 * for reading, and reports the opinions given. Each batch item goes through the same decision
 * function as elsewhere, and only then to the chosen leaders. The history is drawn from the
 * workflow's tasks, to which the adjustment view adds the leaders' readings.
 */
import dayjs from 'dayjs'
import type { PurchaseOpinion } from '../../../src/features/establishment/purchase/records.ts'
import type { AdjustmentOpinion } from '../../../src/features/establishment/records.ts'
import type { ApprovalItem, ItemDecision } from '../../../src/features/pel/approvalItems.ts'
import { decideAll } from '../../core/approvals.ts'
import type { Platform } from '../../core/platform.ts'
import type { WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { staff, whoMaySee, withPermission } from '../../core/rights.ts'
import { users } from '../../core/users.ts'
import { currentTask, tasks } from '../../core/workflow.ts'
import { adjustments, approvers, decideAdjustment } from './adjustments.ts'
import { decidePurchase, purchases } from './purchases.ts'
import { enterOpinion, leaders, readingsOf, sendToRead, whoWasSent } from '../assets/readings.ts'

/**
 * Result codes in the responses. A rejection is '1', and incoming decisions use '0' for agreement
 * as well.
 */
const agreed = '0'
const wasRead = '3'
/**
 * The keys must equal the node names of the adjustment approval. Readings use '2', so they can be
 * told from both stages.
 */
const levels: Record<string, string> = { 业务审批: '1', 业务确认: '11' }

/**
 * Adjustments and purchases both fit this shape, so the same history functions serve both.
 */
interface InProcess {
  processInstanceId: string
}

/** The decisions and the applicant's resubmissions, oldest first. */
export const stepsOn = (platform: WithTables, { processInstanceId }: InProcess) =>
  tasks(platform)
    .by('processInstanceId', processInstanceId)
    .filter(({ line }) => line)
    .map(({ handledBy, ...task }) => ({ ...task, by: users(platform).get(handledBy).name }))

/**
 * 提交 is the applicant's own step, not a decision, and its node has no entry in `levels`.
 */
export const decisionsOn = (platform: WithTables, request: InProcess) =>
  stepsOn(platform, request).filter(({ line }) => line !== '提交')

/** The pel service's endpoints for batch decisions, and for sending applications to leaders for reading. */
export function serveConsulting(platform: Platform) {
  const { pel } = platform

  pel('Authorization/getOtherLeaders', staff, ({ user }) => ({ listData: leaders(platform, user) }))

  // Without chosen leaders, an empty list is passed on.
  const tell = (id: string, { checkOptionsOne = [] }: Partial<ItemDecision>) =>
    sendToRead(
      platform,
      id,
      checkOptionsOne.map(({ value }) => value),
    )

  // The items arrive as an object, and its keys are ignored: each item is identified by its `ID`.
  pel<Record<string, ApprovalItem & ItemDecision>>(
    'Authorization/batchApprovalAuthorization',
    approvers,
    ({ user, body }) =>
      decideAll(
        platform,
        Object.values(body),
        ({ ID }) => ID,
        (item) => {
          const { processInstanceId, establishCarId } = adjustments(platform).get(item.ID)
          // The items aren't read for a task id, so the current task is looked up here. Having
          // none means the process has ended.
          const taskId = currentTask(platform, processInstanceId)?.taskId
          if (!taskId) throw new Refusal('该申请已处理', 409)
          const isPassed = item.RESULT === agreed
          decideAdjustment(platform, user, establishCarId, { taskId, comment: item.OPINION, isPassed })
          // Comes after the decision, so an application whose decision was refused isn't sent to
          // leaders.
          tell(establishCarId, item)
        },
      ),
  )
  // One result, one opinion and one choice of leaders apply to all `IDS`, unlike the adjustment
  // batch, where each item has its own.
  pel<ItemDecision & { IDS: string[]; approveItem?: Partial<ItemDecision> }>(
    'overstandard/insert_approveBatch',
    withPermission('车辆购置审批'),
    ({ user, body: { IDS = [], RESULT, OPINION, approveItem = {} } }) =>
      decideAll(platform, IDS, String, (id) => {
        decidePurchase(platform, user, id, RESULT === agreed, OPINION)
        tell(id, approveItem)
      }),
  )

  // Decisions come first and readings after them, so the list as a whole isn't in order of time.
  // Everything but 驳回 counts as agreed, including the 通过 of the confirmation, which has level
  // '11'.
  pel('Authorization/getApprovalInfo', whoMaySee(adjustments, 'ID'), (_, record) => ({
    listData: [
      ...decisionsOn(platform, record).map(({ by, comment, line, node, endTime }): AdjustmentOpinion => ({
        APPROVALMANNAME: by,
        OPINION: comment,
        RESULT: line === '驳回' ? '1' : agreed,
        APPROVALLEVEL: levels[node],
        APPROVALDATE: dayjs(endTime).valueOf(),
      })),
      ...readingsOf(platform, record.establishCarId).map(({ by, opinion, time }): AdjustmentOpinion => ({
        APPROVALMANNAME: by,
        OPINION: opinion,
        RESULT: wasRead,
        APPROVALLEVEL: '2',
        APPROVALDATE: dayjs(time).valueOf(),
      })),
    ],
  }))
  pel('overstandard/retrieve_overstandard_approve', whoMaySee(purchases, 'ID'), (_, record) => ({
    // Leaves out the leaders' opinions, because this response has no code for them.
    listData: decisionsOn(platform, record).map(({ by, comment, line, endTime }): PurchaseOpinion => ({
      OVER_STANDARD_ID: record.id,
      APPROVALMAN: by,
      RESULT: line === '驳回' ? '1' : agreed,
      OPINION: comment,
      APPROVALDATE: endTime!,
    })),
  }))

  // Both operations record a leader's opinion in the same way, so one handler serves adjustments
  // and purchases by `ID`.
  for (const operation of ['Authorization/consult', 'overstandard/consult']) {
    pel<ApprovalItem & { newOPINION?: string }>(
      operation,
      whoWasSent,
      ({ user, body: { ID, newOPINION } }) => {
        enterOpinion(platform, ID, user, newOPINION)
        return {}
      },
    )
  }
}
