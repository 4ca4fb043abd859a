import { reactive, watch } from 'vue'
import { useLoaded, useRecord } from '@/kit/loaded'
import { useScreen } from '@/kit/screen'
import type { Reply } from '@/outside/backend'
import { handedRecords } from '@/shell/navigation'
import { readInsurance, readPremiums, readRow } from './api'
import { type Policy, policyOf } from './policy/policy'
import { hasReached, type Insurance, type InsuranceRow } from './records'

/** The row that was tapped in the list. */
export const handedRow = (): Partial<InsuranceRow> => handedRecords<{ item: InsuranceRow }>().item ?? {}

/** Only a row has the policy's memo. The tapped one may be older than the last correction, and would undo it. */
async function readPolicy(record: Insurance, tapped: Partial<InsuranceRow>): Promise<Reply<Policy>> {
  const [view, row] = await Promise.all([
    readPremiums(record),
    hasReached(record, 'insured') ? readRow(record.carinsuranceid) : undefined,
  ])
  if (!view.ok) return view as Reply<never>
  if (row && !row.ok) return row as Reply<never>
  return { ok: true, body: reactive(policyOf(record, row?.body ?? tapped, view.body)) }
}

/** The policy as it stands by now. */
export async function readPolicyAnew(id: string): Promise<Reply<Policy>> {
  const record = await readInsurance(id)
  return record.ok ? readPolicy(record.body, {}) : (record as Reply<never>)
}

/** The record of a detail screen and, after it, its policy. Until the premiums are known there is no policy. */
export function useInsurance() {
  const { query } = useScreen<'Insurancequerydetail'>()
  const row = handedRow()
  const failed = '获取失败！'
  const record = useRecord(() => readInsurance(query.id), { failed })
  const policy = useLoaded<Policy | undefined>(
    undefined,
    () => readPolicy(record.value!, row),
    undefined,
    failed,
  )
  watch(() => record.value, policy.load)
  return { row, record, policy }
}
