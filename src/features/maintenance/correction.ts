import { isSame, mapBody } from '@/outside/backend'
import { replaceScreen } from '@/shell/navigation'
import { listMaintenancesForApproval } from './api'
import type { Maintenance } from './records'

export const maintenanceCorrection = ({ bizid: id, carno }: Maintenance) =>
  mapBody(listMaintenancesForApproval({ newStatus: '0', carno }, 0, 10), ({ rows }) => {
    const row = rows?.find(({ bizid }) => isSame(bizid, id))
    if (!row) return undefined
    const { taskId, processInstanceId } = row
    return () => replaceScreen('repaircheckdetail', { id, taskId, processInstanceId })
  })
