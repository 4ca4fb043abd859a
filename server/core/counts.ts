import { pendingCounts } from './approvals.ts'
import type { Platform } from './platform.ts'
import type { WithTables } from './records.ts'
import { hasPermission } from './roles.ts'
import type { User } from './users.ts'

/** The counts on the home screens: open tasks of the approvals, and the counts that areas add. */
export function counts(platform: WithTables): Pick<Platform, 'count' | 'countsOf'> {
  const added = new Map<string, (user: User) => number>()
  return {
    count(name, rows, ...behind) {
      const isOpenTo = ({ roles }: User) =>
        !behind.length || behind.some((title) => hasPermission(roles, title))
      added.set(name, (user) => (isOpenTo(user) ? rows(user).length : 0))
    },
    countsOf: (user) => ({
      ...pendingCounts(platform, user),
      ...Object.fromEntries([...added].map(([name, count]) => [name, count(user)])),
    }),
  }
}
