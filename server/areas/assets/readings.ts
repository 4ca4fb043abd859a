import type { Leader } from '../../../src/features/pel/approvalItems.ts'
import type { Platform } from '../../core/platform.ts'
import { defineTable, nextKey, type WithTables } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import type { Right, Test } from '../../core/rights.ts'
import { hasRole, maySeeOrg, type User, users } from '../../core/users.ts'

/** An application that was sent to a leader for reading. `time` is set once the leader has read it. */
interface Reading {
  key: string
  /** Id of the application. */
  about: string
  userId: string
  sent: string
  time?: string
  opinion?: string
}
const readings = defineTable<Reading>('readings', 'key')

/** Returns the newest entry: an application can be sent to the same leader again after an opinion. */
const lastSent = (platform: WithTables, about: unknown, { userId }: Pick<User, 'userId'>) =>
  readings(platform)
    .by('about', String(about))
    .findLast((sent) => sent.userId === userId)

export const leaders = (platform: WithTables, user: User) =>
  users(platform)
    .rows.filter(({ userId, password }) => password && userId !== user.userId)
    .filter((other) => hasRole(other, '业务审核员', '业务审批人', '省级管理员'))
    .map(({ name, userId }): Leader & { NAME: string } => ({ NAME: name, user_id: userId }))

/** Sends an application to leaders for reading, and returns their names. */
export function sendToRead(platform: Platform, about: string, userIds: unknown[]) {
  const sent = platform.time()
  return userIds.map((id) => {
    const { userId, name } = users(platform).get(id)
    const last = lastSent(platform, about, { userId })
    if (last && !last.time) readings(platform).change(last.key, { sent })
    else readings(platform).add({ key: nextKey(platform, 'CY'), about, userId, sent })
    return name
  })
}

/** The ids of the applications that were sent to the user, each with the time of sending. */
export const sentRecords = (platform: WithTables, { userId }: User) =>
  new Map(
    readings(platform)
      .by('userId', userId)
      .map(({ about, sent }) => [about, sent]),
  )

/** Visible to users who see the unit, and to leaders who were sent the record for reading. */
export const byOrgOrReaders =
  <Row extends { orgId: string }>(key: keyof Row): Test<Row> =>
  (platform, user) => {
    const [sees, sent] = [maySeeOrg(platform, user), sentRecords(platform, user)]
    return (row) => sees(row.orgId) || sent.has(String(row[key]))
  }

/** Allows only leaders who were sent the application that the request names. */
export const whoWasSent: Right = (platform, { body, user }) => sentTo(platform, body.ID ?? body.BizID, user)

/** Returns the user's newest entry for the application; refuses if it was never sent to the user. */
export function sentTo(platform: WithTables, about: unknown, user: User) {
  const sent = lastSent(platform, about, user)
  if (!sent) throw new Refusal('该申请没有发送给您查阅', 403)
  return sent
}

export function awaitsReading(platform: WithTables, about: string, user: Pick<User, 'userId'>) {
  const sent = lastSent(platform, about, user)
  return Boolean(sent && !sent.time)
}

export function enterOpinion(platform: Platform, about: unknown, user: User, opinion?: string) {
  const { key } = sentTo(platform, about, user)
  if (!opinion?.trim()) throw new Refusal('请输入查阅意见')
  readings(platform).change(key, { opinion, time: platform.time() })
}

/** The leaders' opinions on an application. */
export const readingsOf = (platform: WithTables, about: string) =>
  readings(platform)
    .by('about', about)
    .filter(({ time }) => time)
    .map(({ userId, opinion, time }) => ({ by: users(platform).get(userId).name, opinion, time }))
