/*
 * Probes the access rules by walking `platform.served`, so an endpoint registered there is covered
 * without a change here. The first test sends no login; the second acts as three users and sends
 * them after records that `requireVisible` denies them; the last sets real workflow steps against
 * the accounts. `requestTo` turns an endpoint and some named values into a request. Changes are
 * found by comparing row objects by identity, which works because a stored row is replaced and
 * never edited in place.
 */
import { expect, test, vi } from 'vitest'
import type { Served } from './core/endpoints.ts'
import { organisations, orgTypes } from './core/organisation.ts'
import type { WithTables } from './core/records.ts'
import { requireVisible, type TableWithAccess } from './core/rights.ts'
import { instances, tasks } from './core/workflow.ts'
import { accounts } from './areas/account/accounts.ts'
import { drivers, vehicles } from './areas/fleet/vehicles.ts'
import { sentCars, sentCarsOf, trips, tripStatus } from './areas/vehicle-use/trips.ts'
import { servePlatform } from './testing.ts'

/** Calls all registered endpoints: none may reveal or change foreign records, which the user may not see. */

type Members = Record<string, string>

/** Builds a request with the members in its path, query and body, as an endpoint may read any of them. */
function requestTo({ verb, path }: Served, members: Members) {
  const body: Record<string, unknown> = { ...members }
  for (const [name, value] of Object.entries(members)) {
    // A dotted name goes in twice, as it is and nested: "model.PageSize" also gives the body a
    // `model` object with a `PageSize`.
    const [outer, inner] = name.split('.')
    if (inner) body[outer] = { ...Object(body[outer]), [inner]: value }
  }
  const method = verb === 'all' ? 'POST' : verb.toUpperCase()
  // A placeholder without a member still needs some text for the route to match, hence 'none'.
  const filled = path.replace(/[:*](\w+)/g, (_, name) => members[name] ?? 'none')
  return [method, `${filled}?${new URLSearchParams(members)}`, method === 'GET' ? undefined : body] as const
}

test('without a login, every endpoint that requires one responds with status 401', async () => {
  const { platform, ask } = await servePlatform()
  for (const served of platform.served.filter(({ right }) => right))
    expect([served.path, (await ask(...requestTo(served, {}))).status]).toEqual([served.path, 401])
})

/** Names under which requests send the id of an organisation, and the size of a page. */
const places = ['orgId', 'unitId', 'groupId', 'departmentId', 'parentOrgId', 'fleetid', 'GroupID', 'GroupId']
const sizes = ['size', 'pageSize', 'pagesize', 'pagenum', 'PageSize', 'ps', 'model.PageSize']
const secret = '不便透露之处'

test.each(['李明', '钱勇', '何婷'])('%s cannot read or change records without permission', async (name) => {
  // The platform has to refuse these mostly invalid requests without logging an error.
  const failed = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { platform, ask, as } = await servePlatform()
  const { user, headers } = as(name)
  const say = async (served: Served, members: Members) => {
    const { body } = await ask(...requestTo(served, members), headers)
    return JSON.stringify(body)
  }
  const isForeign = <Row extends object>(table: TableWithAccess<Row>, key: string) => {
    try {
      return !requireVisible(platform, user, table, key)
    } catch {
      return true
    }
  }
  const walked = platform.served.filter(({ right }) => right)
  const abouts = walked.flatMap(({ right }) => right!.about ?? [])
  const foreign = new Map(
    [...new Set(abouts.map(({ table }) => table))].map((table) => {
      const { key, rows } = table(platform)
      const keys = rows.map((row) => String(row[key]))
      return [table, keys.filter((key) => isForeign(table, key))]
    }),
  )
  // A foreign trip is lent if the user may see a car sent for it. Its key and texts may then be
  // shown, so the checks of lists exempt it.
  const isLent = ({ bizid }: { bizid: string }) =>
    sentCarsOf(platform, bizid).some(({ carSendId }) => !isForeign(sentCars, carSendId))
  // The marker reveals a leak even where a response leaves out the trip's key. Adding under the
  // same key replaces the row, so this must come before the rows are recorded for comparison
  // below.
  for (const trip of trips(platform).rows)
    if (isForeign(trips, trip.bizid) && !isLent(trip))
      trips(platform).add({ ...trip, toplace: secret, contactsname: secret, username: secret })

  const faults: string[] = []
  const found = (served: Served, fault: string) => faults.push(`${served.path}: ${fault}`)

  // Requests for a single foreign record are refused.
  for (const served of walked) {
    const { table, key } = served.right!.about ?? {}
    const [other] = foreign.get(table!) ?? []
    if (!key || !other) continue
    const text = await say(served, { [key]: other })
    // Only the wording tells a refusal from other failures, so a mere "not found" counts as a
    // fault.
    if (!/没有.*权限|只有/.test(text)) found(served, text.slice(0, 200))
  }

  // Lists omit foreign records, even if the request names another unit. Numeric keys are not checked.
  const lent = trips(platform).rows.filter(isLent)
  // A key of digits alone could as well be a count or a code in the response, so finding it would
  // prove nothing.
  const keys = new Set([...foreign.values()].flat().filter((key) => /\D/.test(key)))
  for (const { bizid } of lent) keys.delete(bizid)
  const fleet = organisations(platform)
    .by('orgType', orgTypes.fleet)
    .findLast(({ parentId }) => parentId !== user.unitId)!
  const paging = Object.fromEntries(sizes.map((name) => [name, '500']))
  // Each endpoint is asked three times: without a place, for a unit that is not the user's, and
  // for a fleet below that unit.
  for (const place of [undefined, fleet.parentId, fleet.orgId]) {
    const asked = place ? Object.fromEntries(places.map((name) => [name, place])) : {}
    for (const served of walked) {
      const text = await say(served, { ...paging, ...asked, pagenum: '1' })
      // Comparing whole quoted strings keeps a key from matching inside a longer one.
      const told = text.match(/"[^"]+"/g)?.find((word) => keys.has(word.slice(1, -1)))
      if (told || text.includes(secret)) found(served, `tells ${told ?? secret}`)
    }
  }

  // No other endpoint changes foreign records. If a field name is used for several tables, each is tried.
  const named = new Map<string, TableWithAccess<object>[]>()
  for (const { key, table } of abouts)
    if (key && foreign.get(table)!.length) named.set(key, [...new Set([...(named.get(key) ?? []), table])])
  // There are as many turns as the longest list has tables, and shorter lists start over. With
  // lists of 1 and 3 tables the turns are 0 to 2, and the first list offers its one table each
  // time.
  for (let turn = 0; [...named.values()].some(({ length }) => length > turn); turn++) {
    const chosen = [...named].map(([key, tables]) => {
      const table = tables[turn % tables.length]
      const [other] = foreign.get(table)!
      return { key, table, other, row: table(platform).get(other) }
    })
    const members = Object.fromEntries(chosen.map(({ key, other }) => [key, other]))
    for (const served of walked.filter(({ verb }) => verb !== 'get')) {
      if ((await say(served, members)).includes(secret)) found(served, `tells ${secret}`)
      // All chosen rows are checked after each request, so the first fault for a key names the
      // endpoint that changed it.
      for (const { key, table, other, row } of chosen)
        if (!isHeld(platform, table, other, row)) found(served, `changes ${table.called} by ${key}`)
    }
  }
  expect([...new Set(faults)]).toEqual([])
  expect([...new Set(failed.mock.calls.map(String))]).toEqual([])
})

/**
 * A row is held only while it is the same object. A rewrite with equal values makes a new one, and
 * `get` throws once the row is removed, so both count as changes.
 */
function isHeld(platform: WithTables, table: TableWithAccess<object>, key: string, row: object) {
  try {
    return table(platform).get(key) === row
  } catch {
    return false
  }
}

test('only the responsible users can approve an application, assign a car, enter its return or rate a trip', async () => {
  const { platform, ask, as, clock } = await servePlatform()
  clock.time = new Date('2026-03-04T13:00:00')
  const waiting = (process: string, node: string) => {
    const found = tasks(platform)
      .by('endTime', undefined)
      .map((task) => ({ ...task, ...instances(platform).get(task.processInstanceId) }))
      .find((task) => task.node === node && task.process === process)!
    return { taskId: found.taskId, bizid: found.business }
  }
  const tripAt = (isapproval: string) =>
    trips(platform)
      .by('userid', as('李明').user.userId)
      .find((trip) => trip.carUseModel === '1' && trip.isapproval === isapproval)!.bizid
  const [ridden] = sentCarsOf(platform, tripAt(tripStatus.back))
  const [away] = sentCarsOf(platform, tripAt(tripStatus.dispatched))
  const back = { endusetime: '2026-03-04 12:00:00', returndate: '2026-03-04 12:30:00', totalmileage: 20 }
  const fleetid = as('赵磊').user.orgId
  const [{ carId }] = vehicles(platform).by('orgId', fleetid)
  const [{ driverId }] = drivers(platform).by('orgId', fleetid)
  const assigned = { bizid: tripAt(tripStatus.awaitsCars), carmodel: `1,${carId},,${driverId},` }
  const passed = { txid: waiting('通行证申请', '业务确认').bizid, txcard: '省直9001' }

  // Each of these users may take the step. The test lets the first one do it.
  const dispatchers = '孙丽 赵磊 周强 吴敏 郑军'
  // All ids are looked up while this list is built, before the first step runs, so no step can
  // shift what a later one refers to.
  const steps: [by: string, to: string, sent?: object][] = [
    [
      '张伟',
      '/api/activiti/core/complete',
      { data: { ...waiting('用车申请', '一级审批'), lineKey: '同意' } },
    ],
    [dispatchers, '/api/assignCar', assigned],
    [dispatchers, '/api/returnCar', { ...away, ...back }],
    ['李明', `/api/carScore?score=${ridden.carSendId},5`],
    ['高琳', '/api/buyOrHandle/complete', { data: { ...waiting('车辆处置', '业务审核'), lineKey: '通过' } }],
    ['冯涛', '/api/talCarpass/confirm', passed],
    ['郑军', '/api/buyOrHandle/del', waiting('车辆处置', '业务处理')],
  ]
  for (const [by, to, sent] of steps) {
    const changes = async (name: string) => {
      const { headers } = as(name)
      // Untouched rows are the same objects in both snapshots, so a replaced or added row shows up
      // by identity.
      const before = Object.values(platform.records.snapshot()).flat()
      await ask('POST', to, sent, headers)
      const after = Object.values(platform.records.snapshot()).flat()
      return after.some((row, place) => row !== before[place])
    }
    // The others go first, because once the step is done they could fail for that reason and not
    // for their rights. The name and path in the array only identify a failure.
    for (const { username } of accounts)
      if (!by.includes(username)) expect([username, to, await changes(username)]).toContain(false)
    expect([by, to, await changes(by.split(' ')[0])]).toContain(true)
  }
})
