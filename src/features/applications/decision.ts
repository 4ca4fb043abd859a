import type { Fault } from '@/kit/asking/faults'
import type { TaskChoice, WorkflowLine } from '@/kit/deciding/task'
import type { Texts } from '@/kit/showing/failureText'
import { type Code, post, prepare, type Reason, reasonOf } from '@/outside/backend'
import { code200 } from '@/outside/success'
import { stage } from './stages'

/** What a task requires: an opinion, or the data for the confirmation. */
export type Step = 'opinion' | 'confirmation' | undefined

const steps: Record<string, Step> = {
  [stage.handling]: 'opinion',
  [stage.review]: 'opinion',
  [stage.approval]: 'opinion',
  [stage.confirmation]: 'confirmation',
}
export const stepAt = (code?: Code) => steps[code ?? '']

/** Some businesses have only one button for a confirmation, even if the task offers more choices. */
export function buttonsAt(lines: WorkflowLine[], step: Step) {
  if (step !== 'confirmation' || !lines.length) return lines
  const approving = lines.find((line) => line.name === '通过')
  return approving ? [{ ...approving, name: '确认' }] : []
}

/** Returns an error if a confirmation has no reply letter (`letter`), or another step no opinion. */
export const decisionFault = (step: Step, opinion: string, letter?: string): Fault | false =>
  step === 'confirmation'
    ? !letter && ['请上传批复函！', '批复函']
    : !opinion.trim() && ['审批意见不能为空', '审批意见']

/** Creates requests to complete or withdraw a task. `path` depends on the business. */
export const workflowAt = (path: string) => ({
  completion: (bizid: Code, step: Step, { taskId, processInstanceId, line, opinion }: TaskChoice) =>
    prepare(
      'POST',
      `${path}/complete`,
      {
        data: {
          processInstanceId: processInstanceId || null,
          taskId: taskId || null,
          bizid,
          comment: step === 'confirmation' ? '确认' : opinion,
          lineKey: line.lineKey ?? null,
          expressionMap: line.expressionMap ?? undefined,
        },
      },
      'code200',
    ),
  withdraw: (bizid: Code, processInstanceId?: string) =>
    post(`${path}/undo`, { data: { bizid, processInstanceId, comment: '撤回' } }, { success: code200 }),
})

/** Creates a decision for endpoints that expect a batch, and only approval (`passes`) or rejection. */
export function submission(
  path: string,
  bizid: Code,
  { taskId, processInstanceId, opinion }: TaskChoice,
  passes: boolean,
) {
  const todo = passes ? 'submit' : 'back'
  const data = [{ bizid, taskId, comment: opinion, todo, processInstanceId }]
  return prepare('POST', `${path}/batchSubmit`, { data }, 'batchDone')
}

export const submissionTexts: Texts = {
  done: '操作成功',
  refused: (reply) =>
    reply.body?.data
      ? `操作失败:${(reply.body.data as Reason).message ?? ''}`
      : (reasonOf(reply) ?? '审批失败'),
  failed: '审批失败',
}
