import { reactive, watch } from 'vue'
import { useLoaded, useRecord } from '@/kit/loaded'
import { useScreen } from '@/kit/screen'
import { handedRecords } from '@/shell/navigation'
import { readInsurance, readPremiums } from './api'
import { type Policy, policyOf } from './policy'
import type { InsuranceRow } from './records'

/** The row that was tapped in the list. */
export const handedRow = (): Partial<InsuranceRow> => handedRecords<{ item: InsuranceRow }>().item ?? {}

/** The record of a detail screen and, after it, its policy. Until the premiums are known there is no policy. */
export function useInsurance() {
  const { query } = useScreen<'Insurancequerydetail'>()
  const row = handedRow()
  const failed = '获取失败！'
  const record = useRecord(() => readInsurance(query.id), { failed })
  const policy = useLoaded(
    undefined as Policy | undefined,
    () => readPremiums(record.value!),
    ({ data }) => reactive(policyOf(record.value!, row, data)),
    failed,
  )
  watch(() => record.value, policy.load)
  return { row, record, policy }
}
