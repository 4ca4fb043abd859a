import { computed } from 'vue'
import { readVehicleCondition } from '@/features/applications/api'
import { useRecord } from '@/kit/loaded'
import type { AdjustmentRow } from './records'

/** The vehicles that the applying unit has today, or had when it applied. */
export function useCarTotal(row?: AdjustmentRow) {
  const condition = useRecord(() => readVehicleCondition(row?.applyOrgId ?? ''), { failed: '' })
  return computed(() => condition.value?.data.carRealNum ?? row?.carTotalSize)
}
