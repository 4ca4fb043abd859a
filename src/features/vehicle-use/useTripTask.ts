import { computed, ref, shallowRef } from 'vue'
import { toast } from '@/kit/messages'
import { publicFun } from '@/kit/publicFun'
import { useScreen } from '@/kit/screen'
import { type Decision, useTask, type WorkflowLine } from '@/kit/task'
import type { Reply } from '@/outside/backend'
import { readByProcess } from './api'
import type { Trip } from './trip'

interface Options {
  say?: (text: string) => void
  /** Said when the trip does not arrive. */
  failed?: string
  /** Puts the trip into a form, unless that holds what the user edited before a picker. */
  loaded?: (trip: Trip) => void
}

/** A task of the current user, and the trip that it is about. `settled`: it has arrived or won't. */
export function useTripTask(
  statuses: '0' | '0,2',
  { say = toast, failed = '获取失败！', loaded }: Options = {},
) {
  const { taskId = '', processInstanceId } = useScreen().query
  const task = useTask(taskId, say)
  const trip = shallowRef<Trip>()
  const settled = ref(!processInstanceId)
  const isFilled = ref(false)
  const opinion = ref('')

  async function load(process: string) {
    const reply = await readByProcess(process, statuses)
    settled.value = true
    if (reply.ok) {
      trip.value = reply.body.data
      if (!isFilled.value) loaded?.(reply.body.data)
      isFilled.value = true
    } else if (!reply.refused) say(failed)
  }
  if (processInstanceId) {
    void load(processInstanceId)
    void task.load()
  }

  /** Nobody decides before there was something to read. */
  const lines = computed(() => (settled.value ? task.lines.value : []))

  /** Nothing is decided without the trip, into which the outcome is written. */
  function decide(
    line: WorkflowLine,
    write: (trip: Trip, decided: WorkflowLine) => Promise<Reply<unknown>>,
    more?: Partial<Decision>,
  ) {
    const about = trip.value
    if (!about) return say('获取失败！')
    // The name that an earlier try left here is no opinion of the user's.
    const isTyped = opinion.value && !lines.value.some(({ name }) => name === opinion.value)
    if (!isTyped) opinion.value = line.name
    return task.decide(line, {
      comment: opinion.value,
      write: (decided) => write(about, decided),
      ...more,
    })
  }

  /** What an approver's decision leaves in the trip. */
  const outcome = (isapproval: string) => ({
    isapproval,
    taskId,
    checkActive: true,
    approvalTime: publicFun.timeTypeChange2(new Date()),
  })

  return { trip, settled, isFilled, lines, opinion, decide, outcome }
}
