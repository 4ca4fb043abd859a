import { ref, watch } from 'vue'
import { publicFun } from '@/kit/publicFun'
import { useScreen } from '@/kit/screen/screen'
import { type Approval, type Decision, useApproval } from '@/kit/sending/approval'
import type { WorkflowLine } from '@/kit/sending/task'
import { readByProcess } from './api'
import { type Trip, type TripStatus, tripStatus } from './trip'

interface TripTask extends Omit<Approval<Trip>, 'read'> {
  /** Puts the trip into a form, unless that holds what the user edited before a picker. */
  loaded?: (trip: Trip) => void
}

/** A task of the current user, and the trip that it is about. */
export function useTripTask(statuses: TripStatus[], { loaded, ...steps }: TripTask) {
  const { processInstanceId } = useScreen<'approvalDetail'>().query
  const read = processInstanceId ? () => readByProcess(processInstanceId, statuses) : undefined
  const { record: trip, ...task } = useApproval<Trip>({ read, ...steps })
  const { buttons, opinion } = task
  const isFilled = ref(!processInstanceId)

  watch(trip, (record) => {
    if (!isFilled.value) loaded?.(record!)
    isFilled.value = true
  })

  /** Something else than a decision may have changed it. */
  async function readAnew() {
    const reply = await readByProcess(processInstanceId!, statuses)
    if (reply.ok) trip.value = reply.body
  }

  function decide(line: WorkflowLine) {
    // An earlier try may have left the name of its line here.
    const isTyped = opinion.value && !buttons.value.some(({ name }) => name === opinion.value)
    if (!isTyped) opinion.value = line.name
    return task.decide(line)
  }

  return { ...task, trip, isFilled, readAnew, decide }
}

/** The trip as an approver's decision leaves it. */
export const decided = ({ record, taskId }: Decision<Trip>, status: TripStatus): Trip => ({
  ...record,
  isapproval: tripStatus[status],
  taskId,
  checkActive: true,
  approvalTime: publicFun.timeTypeChange2(new Date()),
})
