import type { Call } from './endpoints.ts'
import type { Table, WithTables } from './records.ts'
import { Refusal } from './refusal.ts'
import type { Role } from './roles.ts'
import { checkPermission, hasRole, maySeeFleet, maySeeOrg, type User } from './users.ts'
import { takesPart } from './workflow.ts'

/**
 * Checks whether a user may call an endpoint, and refuses if not. Returns the records that it has checked, so
 * that the handler works on exactly those.
 */
export interface Right<Subject = unknown> {
  // The handler defines the type of the request body.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  (platform: WithTables, call: Call<any>): Subject
  /** The table that is checked. `key` names the request field that identifies a single record. */
  about?: { table: TableWithAccess<object>; key?: string }
}

/** All signed-in users: for common data, and for the user's own. */
export const everybody: Right = () => undefined

/** All users except those of leasing companies. */
export const staff: Right = (_, { user }) => {
  if (hasRole(user, '租赁公司用户')) throw new Refusal('没有该操作的权限', 403)
}

/** Users who have at least one of these functions in their menu. */
export const withPermission =
  (...functions: string[]): Right =>
  (_, { user }) =>
    checkPermission(user, ...functions)

/** Users with at least one of these roles, for endpoints that belong to no menu function. */
export const inRole =
  (...roles: Role[]): Right =>
  (_, { user }) => {
    if (!hasRole(user, ...roles)) throw new Refusal(`只有${roles.join('或')}可以操作`, 403)
  }

export type Test<Row> = (platform: WithTables, user: User) => (row: Row) => boolean

type Kept<Row extends object> = Pick<Table<Row>, 'key' | 'get' | 'rows'>

/** A table with rules for who may see and change its records. */
export interface TableWithAccess<Row extends object> {
  (platform: WithTables): Kept<Row>
  /** The name of such a record in messages to the user. */
  called: string
  sees: Test<Row>
  /** Who may change a record; by default all users who see it. */
  leads: Test<Row>
}

/** Adds access rules to a table, such as `byOrganisation` or `byUnit`. */
export const withAccess = <Of extends Kept<Row>, Row extends object>(
  table: (platform: WithTables) => Of & Kept<Row>,
  called: string,
  sees: Test<NoInfer<Row>>,
  leads = sees,
) => Object.assign((platform: WithTables) => table(platform), { called, sees, leads })

/** For records of an organisation: visible to users who may see that organisation. */
export const byOrganisation: Test<{ orgId: string }> = (platform, user) => {
  const sees = maySeeOrg(platform, user)
  return ({ orgId }) => sees(orgId)
}
/** For vehicles and their records: a fleet serves its whole unit, so all departments of the unit see them. */
export const byUnit: Test<{ orgId: string }> = (platform, user) => {
  const sees = maySeeFleet(platform, user)
  return ({ orgId }) => sees(orgId)
}

/** Gives the handler all records that the user may see. With `functions`, the user needs one of them. */
export const visibleRecords = <Row extends object>(table: TableWithAccess<Row>, ...functions: string[]) =>
  about(table, undefined, functions, (platform, { user }) =>
    table(platform).rows.filter(table.sees(platform, user)),
  )

/** Gives the handler the requested record, if the user may see it or takes part in its approval. */
export const whoMaySee = <Row extends object>(
  table: TableWithAccess<Row>,
  key: string,
  ...functions: string[]
) =>
  about(table, key, functions, (platform, call) =>
    requireVisible(platform, call.user, table, valueOf(call, key)),
  )

/** Gives the handler the requested record, if the user may change it. */
export const whoMayChange = <Row extends object>(
  table: TableWithAccess<Row>,
  key: string,
  ...functions: string[]
) =>
  about(table, key, functions, (platform, call) =>
    requireChangeable(platform, call.user, table, valueOf(call, key)),
  )

function about<Row extends object, Subject>(
  table: TableWithAccess<Row>,
  key: string | undefined,
  functions: string[],
  find: (platform: WithTables, call: Call) => Subject,
): Right<Subject> {
  const right: Right<Subject> = (platform, call) => {
    if (functions.length) checkPermission(call.user, ...functions)
    return find(platform, call)
  }
  return Object.assign(right, { about: { table: table as unknown as TableWithAccess<object>, key } })
}

/** Returns the record if the user may see it or takes part in its approval; refuses otherwise. */
export function requireVisible<Row extends object>(
  platform: WithTables,
  user: User,
  table: TableWithAccess<Row>,
  key: unknown,
) {
  const row = table(platform).get(key)
  const { processInstanceId } = row as { processInstanceId?: string }
  const hasPart = () => Boolean(processInstanceId) && takesPart(platform, user, processInstanceId!)
  if (table.sees(platform, user)(row) || hasPart()) return row
  throw new Refusal(`没有查看该${table.called}的权限`, 403)
}

export function requireChangeable<Row extends object>(
  platform: WithTables,
  user: User,
  table: TableWithAccess<Row>,
  key: unknown,
) {
  const row = requireVisible(platform, user, table, key)
  if (table.leads(platform, user)(row)) return row
  throw new Refusal(`没有处理该${table.called}的权限`, 403)
}

/**
 * Finds a field in the path, query or body, ignoring case as the older pages do. "data.id" is a nested field.
 * Refuses two different values, because one could be checked and the other one used.
 */
function valueOf({ params, query, body }: Call, name: string) {
  const members = (place: unknown, name: string) =>
    Object.entries(Object(place)).flatMap(([own, value]) =>
      value && own.toLowerCase() === name.toLowerCase() ? [value] : [],
    )
  const [outer, inner] = name.split('.')
  const found = [params, query, body].flatMap((place) => [
    ...members(place, name),
    ...(inner ? members(place, outer).flatMap((part) => members(part, inner)) : []),
  ])
  if (new Set(found.map(String)).size > 1) throw new Refusal('请求数据格式不正确')
  return found[0]
}
