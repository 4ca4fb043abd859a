import { useWrite } from '@/kit/sending/write'
import { handedRecords } from '@/shell/navigation'
import { patchLine } from './api'
import type { AssetLine, AssetPapers } from './records'

/** A step after the approval: it brings the line that the query list has handed over to this progress. */
export function useFollowUp(reached: string) {
  const write = useWrite()
  const { selectData: line } = handedRecords<{ selectData: AssetLine }>()
  const did = line?.did ?? ''

  const send = (done: string, papers?: AssetPapers) =>
    write(() => patchLine(did, { ...papers, endsttaus: Number(reached) }), { done })

  return { line, send }
}
