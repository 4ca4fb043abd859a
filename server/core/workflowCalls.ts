/*
 * Serves the approval steps that every business shares: listing the decisions open to a user,
 * naming a task, completing it and showing the history. The two queries guarded by `whoReads` look
 * up the instance behind a task or process and ask the process's own `mayRead` rule, while the
 * other two depend on the task's `handlers`. Completing passes on to `complete`, which makes the
 * remaining checks and opens the next task.
 */
import type { HistoryEntry, WorkflowLine } from '../../src/kit/deciding/task.ts'
import type { Platform } from './platform.ts'
import type { Table, WithTables } from './records.ts'
import { Refusal } from './refusal.ts'
import { everybody, type Right } from './rights.ts'
import { users } from './users.ts'
import { complete, type Completion, instances, linesOf, processOf, takesPart, tasks } from './workflow.ts'

/** Gives the handler a task or process, if the user may read its record or takes part in the approval. */
const whoReads =
  <Part extends { processInstanceId: string }>(
    parts: (platform: WithTables) => Table<Part>,
    key: string,
  ): Right<Readonly<Part>> =>
  (platform, { params, user }) => {
    // Tasks and instances both carry `processInstanceId`, so one guard works for both tables.
    const part = parts(platform).get(params[key])
    const { processInstanceId, business } = instances(platform).get(part.processInstanceId)
    const mayRead = processOf(platform, part).mayRead(platform, user, business)
    // `takesPart` looks at finished tasks too, so the applicant and earlier approvers can still
    // read after their step.
    if (mayRead || takesPart(platform, user, processInstanceId)) return part
    throw new Refusal('没有查看该申请的权限', 403)
  }

/** The endpoints that the approval screens of all businesses share. */
export function workflowCalls(platform: Platform) {
  platform.fields({
    data: 'parts',
    processInstanceId: 'any',
    taskDTO: 'record',
    expressionMap: 'record',
    formDataList: 'list',
    nextHandlers: 'list',
  })
  const { get, post } = platform

  get('/api/workflow/getLineList/:task', everybody, ({ params, user }) => {
    const task = tasks(platform).get(params.task)
    // Gives an empty list instead of an error, so the screen simply has no decision to offer.
    if (task.endTime || !task.handlers.includes(user.userId)) return []
    // The name doubles as the key, because `complete` finds the chosen line by its name.
    return linesOf(platform, task).map(({ name }): WorkflowLine => ({ name, lineKey: name }))
  })
  get('/api/activiti/query/getTaskById/:task', whoReads(tasks, 'task'), (_, { taskId, node }) => ({
    id: taskId,
    key: node,
    name: node,
  }))
  post<{ data: Completion }>('/api/activiti/core/complete', everybody, ({ body: { data }, user }) => {
    const task = tasks(platform).find(data?.taskId)
    // An unknown task passes here on purpose of order: `complete` then refuses it with its own
    // message.
    if (task && !processOf(platform, task).isRecordedLater) throw new Refusal('请打开该申请处理', 409)
    complete(platform, user, { ...data })
    return true
  })
  get('/api/workflow/getHistoryList/:process', whoReads(instances, 'process'), (_, { processInstanceId }) => {
    const steps = tasks(platform).by('processInstanceId', processInstanceId)
    return {
      taskList: steps.map(
        ({ taskId, node, handlers, handledBy, line, startTime, endTime, comment }): HistoryEntry => ({
          taskId,
          lineKey: line,
          userTask: true,
          name: node,
          assigneeName: (handledBy ? [handledBy] : handlers)
            .map((id) => users(platform).get(id).name)
            .join('、'),
          startTime,
          active: !endTime,
          comment,
        }),
      ),
    }
  })
}
