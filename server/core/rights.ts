import type { Call } from './endpoints.ts'
import type { WithTables, Table } from './records.ts'
import { Refusal } from './refusal.ts'
import type { Role } from './roles.ts'
import { fleetView, hasRole, permit, type User, view } from './users.ts'
import { takesPart } from './workflow.ts'

/**
 * Who may make a request, and about what. A right refuses, or hands the handler what it has looked up: the record that
 * the request names, or those that the user sees. So nothing is checked and then done to another record.
 */
export interface Right<Subject = unknown> {
  // What a request says is typed by its handler.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  (platform: WithTables, call: Call<any>): Subject
  /** Whose records it is about; with a key, the one that the request names so. */
  about?: { table: Owned<object>; key?: string }
}

/** Whoever is signed in: for what everybody may know, and for what is the user's own. */
export const everybody: Right = () => undefined

/** The people of the units. The leasing companies that work for them are none. */
export const staff: Right = (_, { user }) => {
  if (hasRole(user, '租赁公司用户')) throw new Refusal('没有该操作的权限', 403)
}

/** Who has one of these functions in the menu. */
export const holders =
  (...functions: string[]): Right =>
  (_, { user }) =>
    permit(user, ...functions)

/** Who has one of these roles, where the menu says nothing. */
export const inRole =
  (...roles: Role[]): Right =>
  (_, { user }) => {
    if (!hasRole(user, ...roles)) throw new Refusal(`只有${roles.join('或')}可以操作`, 403)
  }

export type Test<Row> = (platform: WithTables, user: User) => (row: Row) => boolean

type Kept<Row extends object> = Pick<Table<Row>, 'key' | 'get' | 'rows'>

/** A table that knows whose its records are. */
export interface Owned<Row extends object> {
  (platform: WithTables): Kept<Row>
  /** What people call one of them. */
  called: string
  sees: Test<Row>
  /** Who may change one; by itself everybody who sees it. */
  leads: Test<Row>
}

/** Says whose the records of a table are, such as `ofPlace` or `ofFleet`. */
export const owned = <Of extends Kept<Row>, Row extends object>(
  table: (platform: WithTables) => Of & Kept<Row>,
  called: string,
  sees: Test<NoInfer<Row>>,
  leads = sees,
) => Object.assign((platform: WithTables) => table(platform), { called, sees, leads })

/** They belong to the organisation that they name. */
export const ofPlace: Test<{ orgId: string }> = (platform, user) => {
  const sees = view(platform, user)
  return ({ orgId }) => sees(orgId)
}
/** They belong to a vehicle, which serves its whole unit. */
export const ofFleet: Test<{ orgId: string }> = (platform, user) => {
  const sees = fleetView(platform, user)
  return ({ orgId }) => sees(orgId)
}

/** The records that the user sees; with functions, for those who hold one of them. */
export const seen = <Row extends object>(table: Owned<Row>, ...functions: string[]) =>
  about(table, undefined, functions, (platform, { user }) =>
    table(platform).rows.filter(table.sees(platform, user)),
  )

/** Who sees the record that the request names, or has a part in its approval. */
export const whoSees = <Row extends object>(table: Owned<Row>, key: string, ...functions: string[]) =>
  about(table, key, functions, (platform, call) => seenRecord(platform, call.user, table, valueOf(call, key)))

/** Who may change the record that the request names. */
export const whoLeads = <Row extends object>(table: Owned<Row>, key: string, ...functions: string[]) =>
  about(table, key, functions, (platform, call) => ledRecord(platform, call.user, table, valueOf(call, key)))

function about<Row extends object, Subject>(
  table: Owned<Row>,
  key: string | undefined,
  functions: string[],
  find: (platform: WithTables, call: Call) => Subject,
): Right<Subject> {
  const right: Right<Subject> = (platform, call) => {
    if (functions.length) permit(call.user, ...functions)
    return find(platform, call)
  }
  return Object.assign(right, { about: { table: table as unknown as Owned<object>, key } })
}

/** The same for a step that several requests take. */
export function seenRecord<Row extends object>(
  platform: WithTables,
  user: User,
  table: Owned<Row>,
  key: unknown,
) {
  const row = table(platform).get(key)
  const { processInstanceId } = row as { processInstanceId?: string }
  const hasPart = () => Boolean(processInstanceId) && takesPart(platform, user, processInstanceId!)
  if (table.sees(platform, user)(row) || hasPart()) return row
  throw new Refusal(`没有查看该${table.called}的权限`, 403)
}

export function ledRecord<Row extends object>(
  platform: WithTables,
  user: User,
  table: Owned<Row>,
  key: unknown,
) {
  const row = seenRecord(platform, user, table, key)
  if (table.leads(platform, user)(row)) return row
  throw new Refusal(`没有处理该${table.called}的权限`, 403)
}

/**
 * A name stands in the address, the query or the body, in "data.id" one step deeper. The older pages mind no case.
 * Whoever names two records at once may mean to have one checked and the other changed.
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
