import { reactive, watch } from 'vue'
import { useLoaded, useRecord } from '@/kit/reading/loaded'
import { bodyIfOk } from '@/kit/reading/timeouts'
import { useScreen } from '@/kit/screen/screen'
import type { Reply } from '@/outside/backend'
import { handedRecords } from '@/shell/navigation'
import { readInsurance, readPremiums, readRow } from './api'
import { type Policy, policyOf } from './policy/policy'
import { hasReached, type Insurance, type InsuranceRow } from './records'

/** The row that was tapped in the list. */
export const handedRow = (): Partial<InsuranceRow> => handedRecords<{ item: InsuranceRow }>().item ?? {}

/**
 * Reads the list row again, because only rows contain the policy's memo. The tapped row (`atHand`) may be
 * older than the last correction, so it is only the fallback.
 */
async function readPolicy(record: Insurance, atHand: Partial<InsuranceRow>): Promise<Reply<Policy>> {
  const isEntered = hasReached(record, 'insured')
  const row = isEntered && bodyIfOk(readRow(record.carinsuranceid))
  const view = await readPremiums(record)
  if (!view.ok && isEntered) return view
  const premiums = view.ok ? view.body : undefined
  return { ok: true, body: reactive(policyOf(record, (await row) || atHand, premiums)) }
}

/** Loads the record of a detail screen, then its policy with the premiums. */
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
  // Keeps the user's input if a failed write reloads the record, unless the insurance is already rated.
  watch(
    () => record.value,
    (read, former) => void ((!former || hasReached(read, 'rated')) && policy.load()),
  )
  return { row, record, policy }
}
