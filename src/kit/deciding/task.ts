import { computed, watch } from 'vue'
import { get, mapBody, prepare, type Prepared } from '@/outside/backend'
import { recordPresent } from '@/outside/success'
import { type ArrayWithLoadState, useLoaded, withLoadState } from '../reading/loaded'

/** A possible decision on a task, shown as a button. */
export interface WorkflowLine {
  name: string
  lineKey?: string
  callActivityOutLineKey?: string
  expressionMap?: Record<string, unknown> | null
}

export interface TaskReference {
  taskId: string
  processInstanceId: string
}

/** The user's decision on a task. */
export interface TaskChoice extends TaskReference {
  line: WorkflowLine
  opinion: string
}

/** A request that writes a decision into its record. */
export interface RecordWrite extends Prepared {
  /** Loads the record before a postponed write, which is dropped if others have changed one of `members`. */
  reading?: Prepared
  members?: readonly string[]
  /** True if the request contains corrections by the applicant. */
  isCorrection?: boolean
}

export interface HistoryEntry {
  userTask?: boolean
  name: string
  assigneeName?: string
  startTime?: string
  active?: boolean
  comment?: string
  /** The id of the task and the key of its decision. Some workflow engines don't return them. */
  taskId?: string
  lineKey?: string
}

/** True if the step returned or refused the application. Always false if the server sends no `lineKey`. */
export const isObjection = ({ lineKey = '' }: HistoryEntry) => /退回|驳回|不通过/.test(lineKey)

export const isApproving = (line: WorkflowLine) => ['同意', '通过'].includes(line.name)

const read = <Body>(path: string, key: string | number, success = recordPresent) =>
  get<Body>(`${path}/${encodeURIComponent(key)}`, { success })

/** Keeps `null` members, because `expressionMap` has to be sent back unchanged. */
export const readWorkflowLines = (taskId: string) =>
  get<WorkflowLine[]>(`/api/workflow/getLineList/${encodeURIComponent(taskId)}`, {
    success: recordPresent,
    keepsNulls: true,
  })

export const readTask = (taskId: string) =>
  read<{ key?: string; name?: string }>('/api/activiti/query/getTaskById', taskId)

/** Loads the steps of an application that people have completed or have to complete, oldest first. */
export const readHistory = (processInstanceId: string | number) =>
  mapBody(
    read<{ taskList?: HistoryEntry[] }>(
      '/api/workflow/getHistoryList',
      processInstanceId,
      // The response may be empty.
      (body, status) => !body || recordPresent(body, status),
    ),
    ({ taskList }) => (taskList ?? []).filter(({ userTask }) => userTask),
  )

/** Returns the completed step that started last, or several if they started at the same time. */
export function latestSteps(steps: HistoryEntry[]) {
  const decided = steps.filter(({ active }) => !active)
  const latest = decided
    .map(({ startTime = '' }) => startTime)
    .sort()
    .pop()
  return decided.filter(({ startTime = '' }) => startTime === latest)
}

/** Loads the steps of an application for an `ApprovalTable`, newest first. Without an id, there are none. */
export function useHistory(processInstanceId: () => string | number | null | undefined) {
  const history = useLoaded<HistoryEntry[]>(
    [],
    () => readHistory(processInstanceId()!),
    (steps) => steps.reverse(),
  )
  const isFiled = () => Boolean(processInstanceId())
  watch(processInstanceId, () => (history.clear(), isFiled() && history.load()), { immediate: true })
  return computed((): ArrayWithLoadState<HistoryEntry> =>
    isFiled() ? withLoadState(history, history.value) : [],
  )
}

/** Converts a decision to the format of the workflow engine. */
export const completionOf = ({ taskId, line, opinion }: TaskChoice) => ({
  taskId,
  nextHandlers: [],
  lineKey: line.lineKey ?? null,
  callActivityOutLineKey: line.callActivityOutLineKey ?? null,
  comment: opinion,
  formDataList: [],
  expressionMap: line.expressionMap ?? undefined,
})

/** Creates the request that completes a task in most features. `members` add to its data or replace them. */
export const taskCompletion = (choice: TaskChoice, members?: object) =>
  prepare('POST', '/api/activiti/core/complete', { data: { ...completionOf(choice), ...members } })
