/*
 * Reads the leaders that a batch can name and posts one shared decision for several vehicle lines
 * in a single request.
 */
import { readImportantLeaders } from '@/features/applications/api'
import { type Code, postForm } from '@/outside/backend'
import { dataOrNoError } from '@/outside/success'

/** A vehicle in a batch decision. */
export interface BatchLine {
  Did: Code
  Flowstatus: Code
  Otype?: Code
  NextApprover?: string
  oldCarNo?: string
}

export interface BatchDecision {
  Did: Code
  CurStatus: Code
  Otype?: Code
  /** "1" approves, "2" rejects. */
  Oparams: string
  Comments: string
}

export const readLineLeaders = () =>
  readImportantLeaders('ApplyRepair/GetimportantLeader.aspx', dataOrNoError)

export function decideLines(lines: BatchLine[], Oparams: string, Comments: string, leaderIds: string[]) {
  const decisions = lines.map(({ Did, Flowstatus, Otype }): BatchDecision => ({
    Did,
    CurStatus: Flowstatus,
    Otype,
    Oparams,
    Comments,
  }))
  // All decisions travel as one JSON string. With two leader ids, `type` is "1" and `userList`
  // holds both. With none, `type` is "0", and spreading the length 0 adds no `userList`.
  return postForm('ApplyRepair/BatchApproval.aspx', {
    approvalInfo: JSON.stringify(decisions),
    type: leaderIds.length ? '1' : '0',
    ...(leaderIds.length && { userList: JSON.stringify(leaderIds) }),
  })
}
