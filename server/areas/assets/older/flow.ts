import type { AttachmentReference } from '../../../../src/kit/asking/uploads.ts'
import type { WithTables } from '../../../core/records.ts'
import { Refusal } from '../../../core/refusal.ts'
import type { Role } from '../../../core/roles.ts'
import { hasRole, type User, users } from '../../../core/users.ts'
import { currentTask, type Task, tasks } from '../../../core/workflow.ts'
import type { Entry, Item } from '../applications.ts'
import { stage } from '../codes.ts'

/** The roles of the three approval levels. `levelOf` returns 1 to 3, or 0 for users without such a role. */
export const levels: Role[] = ['业务处理人员', '业务审核员', '业务审批人']
export const levelOf = (user: User) => levels.findIndex((role) => hasRole(user, role)) + 1

/** `operationStatus` of a returned, rejected or withdrawn vehicle. With `own`, the user can correct it. */
const returned = { own: 1, others: 2 }
const way = [stage.handling, stage.review, stage.approval, stage.confirmation, stage.approved]

/**
 * `flowStatus` counts the completed steps. For a returned, rejected or withdrawn vehicle it is 0, and only then
 * `operationStatus` isn't 0.
 */
export function standing(user: User, item: Pick<Entry<Item>, 'stage' | 'applicantId'>) {
  const flowStatus = way.indexOf(item.stage)
  if (flowStatus >= 0) return { flowStatus, operationStatus: 0 }
  const isOwn = item.stage === stage.returned && item.applicantId === user.userId
  return { flowStatus: 0, operationStatus: isOwn ? returned.own : returned.others }
}

/** Returns the open task. Refuses if the vehicle's status has changed since the user loaded it. */
export function requireCurrentTask(
  platform: WithTables,
  { processInstanceId, stage }: Item,
  seen: unknown,
  flowStatus = way.indexOf(stage),
) {
  const task = currentTask(platform, processInstanceId)
  if (!task || flowStatus !== Number(seen)) throw new Refusal('该申请已处理，请刷新后重试', 409)
  return task
}

/** The older interface expects a single string, so the paths of several letters are joined. */
export const pathsOf = (letters: AttachmentReference[]) => letters.map(({ annexurl }) => annexurl).join('|')

/** The completed steps of a vehicle's approval, each with the user who completed it. */
export const stepsOf = (platform: WithTables, { processInstanceId }: Item) =>
  tasks(platform)
    .by('processInstanceId', processInstanceId)
    .filter(({ endTime }) => endTime)
    .map((task) => ({ ...task, by: users(platform).get(task.handledBy) }))

/** The last decision at `node` since the applicant's last submission. */
export const decisionAt = (steps: Task[], node: string, start: string) =>
  decisionsSince(steps, start).findLast((step) => step.node === node)

export const decisionsSince = <Step extends Task>(steps: Step[], start: string) =>
  steps.slice(steps.findLastIndex((step) => step.node === start) + 1).filter(({ line }) => line)
