import type { CountedBusiness } from '../../src/features/home/todo.ts'
import { pendingCounts } from './approvals.ts'
import type { Holder } from './records.ts'
import { holds } from './roles.ts'
import type { User } from './users.ts'

/** What waits for a user on the homes: the tasks of the approvals, and what the areas add. */
export function counts(platform: Holder) {
  const added = new Map<string, (user: User) => number>()
  return {
    /** Adds a count: the rows of the list that it leads to, for those who hold a function of that list if it has any. */
    count(name: CountedBusiness, rows: (user: User) => readonly unknown[], ...behind: string[]) {
      const isOpenTo = ({ roles }: User) => !behind.length || behind.some((title) => holds(roles, title))
      added.set(name, (user) => (isOpenTo(user) ? rows(user).length : 0))
    },
    countsOf: (user: User): Record<string, number> => ({
      ...pendingCounts(platform, user),
      ...Object.fromEntries([...added].map(([name, count]) => [name, count(user)])),
    }),
  }
}
