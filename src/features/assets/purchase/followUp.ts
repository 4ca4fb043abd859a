import { useWrite } from '@/kit/write'
import { partOf } from '@/outside/backend'
import { isSame } from '@/shell/menu'
import { handedRecords } from '@/shell/navigation'
import type { AssetLine, AssetPapers } from '../records'
import { patchLine, readLine } from './api'

/** A step after the approval: it brings the line that the query list has handed over to this progress. */
export function useFollowUp(reached: string) {
  const write = useWrite()
  const { selectData: line } = handedRecords<{ selectData: AssetLine }>()
  const did = line?.did ?? ''

  const send = (done: string, papers?: AssetPapers) =>
    write(() => patchLine(did, { ...papers, endsttaus: Number(reached) }), {
      done,
      isDone: () => partOf(readLine(did), ({ endsttaus }) => isSame(endsttaus, reached)),
    })

  return { line, send }
}
