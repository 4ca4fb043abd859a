import { readImportantLeaders } from '@/features/applications/api'
import type { Lines } from '@/kit/lines'
import { type Code, partOf, postForm, type Reply } from '@/outside/backend'
import { anyReply } from '@/outside/success'
import { readHead, readLine } from './api'
import type { AssetHead, AssetLine } from './records'

/** A vehicle that was chosen to be decided with others. */
export interface BatchLine {
  Did: Code
  Flowstatus: Code
  Otype?: Code
  NextApprover?: string
}

export interface BatchDecision {
  Did: Code
  CurStatus: Code
  Otype?: Code
  /** "1" passes, "2" returns. */
  Oparams: string
  Comments: string
}

interface Applied {
  line: AssetLine
  head: AssetHead
}

export async function readApplied({ Did }: BatchLine): Promise<Reply<Applied>> {
  const reply = await readLine(Did)
  if (!reply.ok) return reply as Reply<never>
  const line = reply.body
  return partOf(readHead(line.bizid), (head) => ({ line, head }))
}

export const appliedLine = {
  nameOf: ({ line }: Applied) => line.oldcarno ?? line.carmodel ?? line.bizid,
  contentOf: ({ line, head }: Applied): Lines => [
    ['原车牌号', line.oldcarno],
    ['车辆所属单位', line.carUnitName],
    ['拟购品牌', line.carmodel],
    ['拟购车型', line.buyCarType],
    ['动力类型', line.powerType],
    ['号牌保留', line.isKeepLicense],
    ['申请说明', head.applyremark],
    ['申请函', head.multifiles?.map(({ annexurl }) => annexurl).join()],
  ],
}

export const readLineLeaders = () => readImportantLeaders('ApplyRepair/GetimportantLeader.aspx', anyReply)

export function decideLines(lines: BatchLine[], Oparams: string, Comments: string, told: string[]) {
  const decisions = lines.map(({ Did, Flowstatus, Otype }): BatchDecision => ({
    Did,
    CurStatus: Flowstatus,
    Otype,
    Oparams,
    Comments,
  }))
  return postForm('ApplyRepair/BatchApproval.aspx', {
    approvalInfo: JSON.stringify(decisions),
    type: told.length ? '1' : '0',
    ...(told.length && { userList: JSON.stringify(told) }),
  })
}
