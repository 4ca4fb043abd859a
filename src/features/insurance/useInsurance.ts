import { reactive, watch } from 'vue'
import { ifReadable } from '@/kit/reading/ifReadable'
import { useLoaded, useRecord } from '@/kit/reading/loaded'
import { useScreen } from '@/kit/screen/screen'
import type { Reply } from '@/outside/backend'
import { handedRecords } from '@/shell/navigation'
import { readInsurance, readPremiums, readRow } from './api'
import { type Policy, policyOf } from './policy/policy'
import { hasReached, type Insurance, type InsuranceRow } from './records'

/** The row that was tapped in the list. */
export const handedRow = (): Partial<InsuranceRow> => handedRecords<{ item: InsuranceRow }>().item ?? {}

/**
 * Only a row has the policy's memo. The one at `hand` may be older than the last correction, and would undo it: so it
 * counts only where none can be read.
 */
async function readPolicy(record: Insurance, atHand: Partial<InsuranceRow>): Promise<Reply<Policy>> {
  const isEntered = hasReached(record, 'insured')
  const row = isEntered && ifReadable(readRow(record.carinsuranceid))
  const view = await readPremiums(record)
  if (!view.ok && isEntered) return view as Reply<never>
  const premiums = view.ok ? view.body : undefined
  return { ok: true, body: reactive(policyOf(record, (await row) || atHand, premiums)) }
}

/** The record of a detail screen and, after it, its policy. Until the premiums are known there is no policy. */
export function useInsurance() {
  const { query } = useScreen<'Insurancequerydetail'>()
  const row = handedRow()
  const failed = '获取失败！'
  const record = useRecord(query.id && (() => readInsurance(query.id)), { failed })
  const policy = useLoaded<Policy | undefined>(
    undefined,
    () => readPolicy(record.value!, row),
    undefined,
    failed,
  )
  // Read anew after a write that did not succeed, the record leaves alone what was typed, while that can still be sent.
  watch(
    () => record.value,
    (read, former) => void ((!former || hasReached(read, 'rated')) && policy.load()),
  )
  return { row, record, policy }
}
