import { useWrite } from '@/kit/sending/write'
import { handedRecords } from '@/shell/navigation'
import { patchLine } from './api'
import type { AssetLine, AssetPapers } from './records'

/** Sends a step after the approval, such as a disposal plan. `reached` is the code of `progress` after it. */
export function useFollowUp(reached: string) {
  const write = useWrite()
  const { selectData: line } = handedRecords<{ selectData: AssetLine }>()
  const did = line?.did ?? ''

  const send = (done: string, papers?: AssetPapers) =>
    write(() => patchLine(did, { ...papers, endsttaus: Number(reached) }), { done })

  return { line, send }
}
