import type { AttachmentReference } from '../../../../src/kit/asking/uploads.ts'
import type { WithTables } from '../../../core/records.ts'
import { Refusal } from '../../../core/refusal.ts'
import type { Role } from '../../../core/roles.ts'
import { hasRole, type User, users } from '../../../core/users.ts'
import { openTask, type Task, tasks } from '../../../core/workflow.ts'
import type { Entry, Item } from '../applications.ts'
import { stage } from '../codes.ts'

/** The older screens call the people of the one chain by their posts; everybody else belongs to a unit that applies. */
export const levels: Role[] = ['业务处理人员', '业务审核员', '业务审批人']
export const levelOf = (user: User) => levels.findIndex((role) => hasRole(user, role)) + 1

/** What the user sees of a vehicle that has come back: its applicant can correct it. */
const returned = { own: 1, others: 2 }
const way = [stage.handling, stage.review, stage.approval, stage.confirmation, stage.approved]

/** Where a vehicle stands, told by the number of steps behind it; the mark is 0 while it waits for the next one. */
export function standing(user: User, item: Pick<Entry<Item>, 'stage' | 'applicantId'>) {
  const flowStatus = way.indexOf(item.stage)
  if (flowStatus >= 0) return { flowStatus, operationStatus: 0 }
  const isOwn = item.stage === stage.returned && item.applicantId === user.userId
  return { flowStatus: 0, operationStatus: isOwn ? returned.own : returned.others }
}

/** The open task, unless the vehicle has moved on since the user saw it. */
export function taskSeen(
  platform: WithTables,
  { processInstanceId, stage }: Item,
  seen: unknown,
  flowStatus = way.indexOf(stage),
) {
  const task = openTask(platform, processInstanceId)
  if (!task || flowStatus !== Number(seen)) throw new Refusal('该申请已处理，请刷新后重试', 409)
  return task
}

/** The newer forms take several letters, where the older records have one path. */
export const pathsOf = (letters: AttachmentReference[]) => letters.map(({ annexurl }) => annexurl).join('|')

/** Every step of a vehicle that is done, with who did it. */
export const stepsOf = (platform: WithTables, { processInstanceId }: Item) =>
  tasks(platform)
    .by('processInstanceId', processInstanceId)
    .filter(({ endTime }) => endTime)
    .map((task) => ({ ...task, by: users(platform).get(task.handledBy) }))

/** The decision at a node, until the applicant sends the vehicle on again. */
export const decisionAt = (steps: Task[], node: string, start: string) =>
  decisionsSince(steps, start).findLast((step) => step.node === node)

export const decisionsSince = <Step extends Task>(steps: Step[], start: string) =>
  steps.slice(steps.findLastIndex((step) => step.node === start) + 1).filter(({ line }) => line)
