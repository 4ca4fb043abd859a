import dayjs from 'dayjs'
import type { AdjustmentOpinion } from '../../../src/features/establishment/records.ts'
import type { ApprovalItem, Decision, Leader } from '../../../src/features/pel/approvalItems.ts'
import { inBatch } from '../../core/approvals.ts'
import type { Platform } from '../../core/platform.ts'
import { defineTable } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { hasRole, users } from '../../core/users.ts'
import { openTask, tasks } from '../../core/workflow.ts'
import { adjustments, decideAdjustment } from './adjustments.ts'

/** A leader has been sent a request to read; it is read once there is a time. */
interface Reading {
  key: string
  establishCarId: string
  userId: string
  time?: string
  opinion?: string
}
const readings = defineTable<Reading>('readings', 'key')
const keyOf = (id: unknown, userId: unknown) => `${id} ${userId}`

const agreed = '0'
const levels: Record<string, string> = { 业务审批: '1', 业务确认: '11' }
const reading = { APPROVALLEVEL: '2', RESULT: '3' }

/** The pel service's way to decide on adjustments: several at once, and read by other leaders. */
export function serveConsulting(platform: Platform) {
  const { pel } = platform
  const nameOf = (userId: unknown) => users(platform).get(userId).name

  pel('Authorization/getOtherLeaders', ({ user }) => ({
    listData: users(platform)
      .rows.filter(({ userId, password }) => password && userId !== user.userId)
      .filter((other) => hasRole(other, '业务审核员', '业务审批人', '省级管理员'))
      .map(({ name, userId }): Leader => ({ NAME: name, user_id: userId })),
  }))

  pel<Record<string, ApprovalItem & Decision>>(
    'Authorization/batchApprovalAuthorization',
    ({ user, body }) => {
      const items = Object.values(body)
      if (!items.length) throw new Refusal('请选择审批记录!')
      const { fail_count, message } = inBatch(items, ({ ID, RESULT, OPINION, checkOptionsOne = [] }) => {
        const { processInstanceId, establishCarId } = adjustments(platform).get(ID)
        const taskId = openTask(platform, processInstanceId)?.taskId
        if (!taskId) throw new Refusal('该申请已处理', 409)
        decideAdjustment(platform, user, ID, { taskId, comment: OPINION, isPassed: RESULT === agreed })
        for (const { value } of checkOptionsOne) {
          const { userId } = users(platform).get(value)
          readings(platform).add({ key: keyOf(establishCarId, userId), establishCarId, userId })
        }
      })
      if (fail_count) throw new Refusal(message, 409)
      return {}
    },
  )

  /** A leader reads what was sent to them, and no more. */
  const sentTo = (id: unknown, userId: string) => {
    const sent = readings(platform).find(keyOf(id, userId))
    if (!sent) throw new Refusal('该申请没有发送给您查阅', 403)
    return sent
  }
  pel<ApprovalItem>('Authorization/getApprovalInfo', ({ user, body: { ID } }) => {
    const { establishCarId } = sentTo(ID, user.userId)
    const decisions = tasks(platform)
      .by('processInstanceId', adjustments(platform).get(ID).processInstanceId)
      .filter(({ line, node }) => line && node in levels)
    const opinions = readings(platform)
      .by('establishCarId', establishCarId)
      .filter(({ time }) => time)
    return {
      listData: [
        ...decisions.map(({ handledBy, comment, line, node, endTime }): AdjustmentOpinion => ({
          APPROVALMANNAME: nameOf(handledBy),
          OPINION: comment,
          RESULT: line === '驳回' ? '1' : agreed,
          APPROVALLEVEL: levels[node],
          APPROVALDATE: dayjs(endTime).valueOf(),
        })),
        ...opinions.map(({ userId, opinion, time }): AdjustmentOpinion => ({
          ...reading,
          APPROVALMANNAME: nameOf(userId),
          OPINION: opinion,
          APPROVALDATE: dayjs(time).valueOf(),
        })),
      ],
    }
  })
  pel<ApprovalItem & { newOPINION?: string }>(
    'Authorization/consult',
    ({ user, body: { ID, newOPINION } }) => {
      const { key } = sentTo(ID, user.userId)
      if (!newOPINION?.trim()) throw new Refusal('请输入查阅意见')
      readings(platform).change(key, { opinion: newOPINION, time: platform.time() })
      return {}
    },
  )
}
