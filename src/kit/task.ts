import { ref, shallowRef } from 'vue'
import { get, post, type Reply } from '@/outside/backend'
import { bodyPresent, recordPresent } from '@/outside/success'
import { temporary } from '@/outside/storage'
import { toast } from './messages'
import { once, useScreen } from './screen'

/** A way out of the current step: one button. */
export interface WorkflowLine {
  name: string
  lineKey?: string
  callActivityOutLineKey?: string
  expressionMap?: Record<string, unknown>
}

export interface Decision {
  comment: string
  /** Replaces the line's own variables. */
  expressionMap?: Record<string, unknown>
  /** Shows the server's own reason when it cannot complete the task. */
  showsDetail?: boolean
  /** Writes the decision into the business record. */
  write: (line: WorkflowLine) => Promise<Reply<unknown>>
}

/** A completed task whose record has not been written yet. */
interface Outstanding {
  line: WorkflowLine
  lines: WorkflowLine[]
  /** The completion got no answer, so it may not have arrived. */
  isUnsure: boolean
}

export const isApproving = (line: WorkflowLine) => ['同意', '通过'].includes(line.name)

/**
 * A task of the current user: its lines, and how it is decided. When only the record could not be written,
 * the next tap, whichever line it is on, writes what was decided, also after the screen was left.
 */
export function useTask(taskId: string, say: (text: string) => void = toast) {
  const screen = useScreen()
  const lines = shallowRef<WorkflowLine[]>([])
  const info = ref<{ key?: string; name?: string }>()
  const outstandingKey = `decided-${taskId}`
  const outstanding = () => JSON.parse(temporary.read(outstandingKey) || 'null') as Outstanding | null
  const remember = (line: WorkflowLine, isUnsure: boolean) =>
    temporary.write(outstandingKey, JSON.stringify({ line, lines: lines.value, isUnsure }))

  const id = encodeURIComponent(taskId)
  const readLines = () => get<WorkflowLine[]>(`/api/workflow/getLineList/${id}`, { success: recordPresent })

  async function load() {
    if (!taskId) return
    void get<{ key: string; name: string }>(`/api/activiti/query/getTaskById/${id}`).then((reply) => {
      if (reply.ok) info.value = reply.body
    })
    const decided = outstanding()
    if (decided) {
      lines.value = decided.lines
      return
    }
    const reply = await readLines()
    if (reply.ok) lines.value = reply.body
  }

  async function complete(line: WorkflowLine, { comment, expressionMap, showsDetail }: Decision) {
    const reply = await post(
      '/api/activiti/core/complete',
      {
        data: {
          taskId,
          nextHandlers: [],
          lineKey: line.lineKey ?? null,
          callActivityOutLineKey: line.callActivityOutLineKey ?? null,
          comment,
          formDataList: [],
          expressionMap: expressionMap ?? line.expressionMap,
        },
      },
      { success: bodyPresent },
    )
    const isUnanswered = !reply.ok && !reply.refused && !reply.status
    if (reply.ok || isUnanswered) remember(line, isUnanswered)
    if (!reply.ok) say((showsDetail && !reply.refused && reply.body?.detail) || '操作失败')
    return reply.ok
  }

  const decide = once(async (line: WorkflowLine, decision: Decision) => {
    let decided = outstanding()
    if (decided?.isUnsure) {
      const left = await readLines()
      if (!left.ok) return say('操作失败')
      // Only a completed task has no way out any more.
      if (left.body.length) decided = null
    }
    if (!decided && !(await complete(line, decision))) return
    const written = await decision.write(decided?.line ?? line)
    if (!written.ok) return say('操作失败！')
    temporary.remove(outstandingKey)
    say('操作成功！')
    screen.goBack()
  })

  return { lines, info, load, decide }
}
