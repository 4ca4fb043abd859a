import { useWrite } from '@/kit/sending/write'
import { partOf } from '@/outside/backend'
import { handedRecords } from '@/shell/navigation'
import { patchLine, readLine } from './api'
import type { AssetLine, AssetPapers } from './records'

/** A step after the approval: it brings the line that the query list has handed over to this progress. */
export function useFollowUp(reached: string) {
  const write = useWrite()
  const { selectData: line } = handedRecords<{ selectData: AssetLine }>()
  const did = line?.did ?? ''

  /** The next step may have been taken since; a file counts only if it is this one. */
  const holds = (now: AssetLine, papers: AssetPapers = {}) =>
    Number(now.endsttaus) >= Number(reached) &&
    Object.entries(papers).every(([name, sent]) => now[name as keyof AssetPapers] === sent)

  const send = (done: string, papers?: AssetPapers) =>
    write(() => patchLine(did, { ...papers, endsttaus: Number(reached) }), {
      done,
      isDone: () => partOf(readLine(did), (now) => holds(now, papers)),
    })

  return { line, send }
}
