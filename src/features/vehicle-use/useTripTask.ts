import { ref, watch } from 'vue'
import { type Approval, type Decision, useApproval } from '@/kit/deciding/approval'
import type { WorkflowLine } from '@/kit/deciding/task'
import { publicFun } from '@/kit/publicFun'
import { useScreen } from '@/kit/screen/screen'
import { readByProcess } from './api'
import { type Trip, type TripStatus, tripStatus } from './trip'

interface TripTask extends Omit<Approval<Trip>, 'read'> {
  /** Fills the form with the trip. Skipped after a picker, because the form then contains user input. */
  loaded?: (trip: Trip) => void
}

/** Loads an approval task of the user with its trip, which must have one of `statuses`. */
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

  /** Reloads the trip after a change that wasn't a decision. */
  async function readAnew() {
    const reply = await readByProcess(processInstanceId!, statuses)
    if (reply.ok) trip.value = reply.body
  }

  function decide(line: WorkflowLine) {
    // An opinion equal to a button's name is the default that an earlier attempt filled in.
    const isTyped = opinion.value && !buttons.value.some(({ name }) => name === opinion.value)
    if (!isTyped) opinion.value = line.name
    return task.decide(line)
  }

  return { ...task, trip, isFilled, readAnew, decide }
}

/** Returns the trip with the status and data of an approver's decision. */
export const decided = ({ record, taskId }: Decision<Trip>, status: TripStatus): Trip => ({
  ...record,
  isapproval: tripStatus[status],
  taskId,
  checkActive: true,
  approvalTime: publicFun.timeTypeChange2(new Date()),
})
