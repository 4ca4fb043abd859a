import { computed } from 'vue'
import { readVehicleCondition } from '@/features/applications/api'
import { useRecord } from '@/kit/reading/loaded'
import type { AdjustmentRow } from './records'

/** The vehicles that the applying unit has today, or had when it applied. */
export function useCarTotal(row?: AdjustmentRow) {
  const condition = row && useRecord(() => readVehicleCondition(row.applyOrgId))
  return computed(() => condition?.value?.data?.carRealNum ?? row?.carTotalSize)
}
