import { isSame, partOf } from '@/outside/backend'
import { replaceScreen } from '@/shell/navigation'
import { listInsurancesForApproval } from './api'
import { applicantsNode, type Insurance } from './records'
import { noSearch } from './search'

export const insuranceCorrection = ({ carinsuranceid: id, carno }: Insurance) =>
  partOf(
    listInsurancesForApproval({ ...noSearch, carNo: carno, insuranceStatus: ['0', '1'] }, 0, 10),
    ({ rows }) => {
      const item = rows?.find((row) => isSame(row.carInsuranceId, id) && row.nodeName === applicantsNode)
      if (!item) return undefined
      const { taskId, processInstanceId } = item
      return () => replaceScreen('Insuranceapply', { taskId, id, processInstanceId }, { item })
    },
  )
