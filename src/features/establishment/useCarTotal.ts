import { computed } from 'vue'
import { readVehicleCondition } from '@/features/applications/api'
import { useRecord } from '@/kit/reading/loaded'
import type { AdjustmentRow } from './records'

/** Present number of vehicles in the unit. Until it is loaded, the number stored in the request. */
export function useCarTotal(row?: AdjustmentRow) {
  const condition = row && useRecord(() => readVehicleCondition(row.applyOrgId))
  return computed(() => condition?.value?.data?.carRealNum ?? row?.carTotalSize)
}
