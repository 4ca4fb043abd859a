/*
 * Finds the task in which an applicant can correct an insurance. The reply's body becomes a
 * function that opens the form, or undefined without such a task.
 */
import { isSame, mapBody } from '@/outside/backend'
import { replaceScreen } from '@/shell/navigation'
import { listInsurancesForApproval } from './api'
import { applicantsNode, type Insurance, insuranceStatus } from './records'
import { defaultSearch } from './search'

const states = [insuranceStatus.filed, insuranceStatus.rejected].map(String)

export const insuranceCorrection = ({ carinsuranceid: id, carno }: Insurance) =>
  mapBody(
    listInsurancesForApproval({ ...defaultSearch, carNo: carno, insuranceStatus: states }, 0, 10),
    ({ rows }) => {
      // One plate can have several insurances, so the id must match too.
      const item = rows?.find((row) => isSame(row.carInsuranceId, id) && row.nodeName === applicantsNode)
      if (!item) return undefined
      const { taskId, processInstanceId } = item
      return () => replaceScreen('Insuranceapply', { taskId, id, processInstanceId }, { item })
    },
  )
