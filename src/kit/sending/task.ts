import { computed, watch } from 'vue'
import { get, partOf, type Prepared, prepare } from '@/outside/backend'
import { anyReply, recordPresent } from '@/outside/success'
import { type Fetched, fetched, useLoaded } from '../reading/loaded'

/** A way out of the current step: one button. */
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

/** What the user has chosen for a task. */
export interface TaskChoice extends TaskReference {
  line: WorkflowLine
  opinion: string
}

/** Writes a decision into its record. */
export interface RecordWrite extends Prepared {
  /** Reads the record before a late write, which is dropped if others have changed one of `members`. */
  reading?: Prepared
  members?: readonly string[]
  /** Sends what the applicant has corrected. */
  isCorrection?: boolean
}

export interface HistoryEntry {
  userTask?: boolean
  name: string
  assigneeName?: string
  startTime?: string
  active?: boolean
  comment?: string
  /** Not every engine tells these two: which task it was, and along which line it was completed. */
  taskId?: string
  lineKey?: string
}

/** It was returned or refused. Not every engine tells. */
export const isObjection = ({ lineKey = '' }: HistoryEntry) => /退回|驳回|不通过/.test(lineKey)

export const isApproving = (line: WorkflowLine) => ['同意', '通过'].includes(line.name)

const read = <Body>(path: string, key: string | number, success = recordPresent) =>
  get<Body>(`${path}/${encodeURIComponent(key)}`, { success })

/** What a line brings for the engine goes back whole, its empty variables too. */
export const readWorkflowLines = (taskId: string) =>
  get<WorkflowLine[]>(`/api/workflow/getLineList/${encodeURIComponent(taskId)}`, {
    success: recordPresent,
    keepsNulls: true,
  })

export const readTask = (taskId: string) =>
  read<{ key?: string; name?: string }>('/api/activiti/query/getTaskById', taskId)

/** The steps that people took or have to take, oldest first. */
export const readHistory = (processInstanceId: string | number) =>
  partOf(
    read<{ taskList?: HistoryEntry[] }>('/api/workflow/getHistoryList', processInstanceId, anyReply),
    ({ taskList }) => (taskList ?? []).filter(({ userTask }) => userTask),
  )

/** What was decided last, whatever the order of the steps; several may bear one second. */
export function latestSteps(steps: HistoryEntry[]) {
  const decided = steps.filter(({ active }) => !active)
  const latest = decided
    .map(({ startTime = '' }) => startTime)
    .sort()
    .pop()
  return decided.filter(({ startTime = '' }) => startTime === latest)
}

/** The same for an `ApprovalTable`, newest first; without an id there are none. */
export function useHistory(processInstanceId: () => string | number | null | undefined) {
  const history = useLoaded<HistoryEntry[]>(
    [],
    () => readHistory(processInstanceId()!),
    (steps) => steps.reverse(),
  )
  const isFiled = () => Boolean(processInstanceId())
  watch(processInstanceId, () => (history.clear(), isFiled() && history.load()), { immediate: true })
  return computed((): Fetched<HistoryEntry> => (isFiled() ? fetched(history, history.value) : []))
}

/** The chosen line as the workflow engine takes it. */
export const completionOf = ({ taskId, line, opinion }: TaskChoice) => ({
  taskId,
  nextHandlers: [],
  lineKey: line.lineKey ?? null,
  callActivityOutLineKey: line.callActivityOutLineKey ?? null,
  comment: opinion,
  formDataList: [],
  expressionMap: line.expressionMap ?? undefined,
})

/** The completion that most businesses share; `members` replace or add to its own. */
export const taskCompletion = (choice: TaskChoice, members?: object) =>
  prepare('POST', '/api/activiti/core/complete', { data: { ...completionOf(choice), ...members } })
