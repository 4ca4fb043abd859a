import { pendingCounts } from './approvals.ts'
import type { Holder } from './records.ts'
import { holds } from './roles.ts'
import type { User } from './users.ts'

/** What waits for a user on the homes: the tasks of the approvals, and what the areas add. */
export function counts(platform: Holder) {
  const added = new Map<string, (user: User) => number>()
  return {
    /** Adds a count: the rows of the list that it leads to, for those who hold the list's function if it has one. */
    count(name: string, rows: (user: User) => readonly unknown[], behind?: string) {
      added.set(name, (user) => (!behind || holds(user.roles, behind) ? rows(user).length : 0))
    },
    countsOf: (user: User): Record<string, number> => ({
      ...pendingCounts(platform, user),
      ...Object.fromEntries([...added].map(([name, count]) => [name, count(user)])),
    }),
  }
}
