/*
 * Derives alarms afresh on each request instead of storing them; the only thing kept is how a user
 * handled one. `findAlarms` is the single path to them: it picks the vehicles, runs the finders in
 * `sources`, gives each result a `keyid` and applies rights and filters. The list, the count of
 * open alarms, the single lookup in `alarmOf` and the sample data build on it. Handlings are
 * joined by `keyid`, so an alarm counts as open exactly while no handling has its key.
 */
import type { Alarm, Handling } from '../../../src/features/supervision/alarm.ts'
import { labelOf } from '../../core/dictionaries.ts'
import { withCode200 } from '../../core/endpoints.ts'
import { unitOf } from '../../core/organisation.ts'
import type { Platform } from '../../core/platform.ts'
import { filter, includes, isSameValue, notAfter, notBefore, page, type Query } from '../../core/queries.ts'
import { defineTable } from '../../core/records.ts'
import { Refusal } from '../../core/refusal.ts'
import { staff, withPermission } from '../../core/rights.ts'
import { hasPermission } from '../../core/roles.ts'
import { isTime } from '../../core/time.ts'
import { hasRole, maySeeFleet, type User, users } from '../../core/users.ts'
import { vehiclesOf } from '../fleet/index.ts'
import { holdersOf, vehicleAt, vehicles } from '../fleet/vehicles.ts'
import { addressOf } from '../monitoring/province/places.ts'
import { dayBefore } from '../../core/samples/days.ts'
import { type Raised, sources } from './raised.ts'

/** How users have handled alarms, by the key of the alarm. */
const handlings = defineTable<Handling & { keyid: string }>('alarmHandlings', 'keyid')

/**
 * The key joins type and source because one outing can raise several alarms. A speeding trip on a
 * holiday gives `102-` and `103-` followed by the same `carSendId`, and each is handled
 * separately.
 */
interface Found extends Raised {
  keyid: string
  type: string
}

const granted = '智能监管'

export function serveAlarms(platform: Platform) {
  const { post } = platform

  // The map opens this list for all staff, so users without access to alarms get an empty one.
  post<Query>('/api/getAlarmCountByPage', staff, ({ body, user }) => {
    // The total is taken before paging. The response is a bare array, so `onWire` repeats that
    // total in each row as `TOTALLIST`.
    const found = findAlarms(platform, user, body)
    return page(found, body.pagenum, body.pagesize, 1).map((alarm) => onWire(platform, alarm, found.length))
  })

  post<Query>('/api/getAlarmTreatObdsList', withPermission(granted), ({ body, user }): Handling[] => {
    const { keyid } = alarmOf(platform, user, body)
    const handling = handlings(platform).find(keyid)
    return handling ? [handling] : []
  })

  post<Query>(
    '/api/alarmMsgDeal',
    withPermission(granted),
    ({ body, user }) => {
      // Looking the alarm up again ensures that it still exists and that this user may see it
      // before anything is written under its key.
      const { keyid } = alarmOf(platform, user, body)
      // One handling per alarm: a second user with an outdated list is refused here rather than
      // adding a second record for the key.
      if (handlings(platform).find(keyid)) throw new Refusal('该预警已处理，请刷新列表')
      const { alarmdealdate: alarm_dealdate, alarmdealmark = '' } = body
      const alarm_dealconductor = String(body.alarmconductor ?? '').trim()
      if (!isTime(alarm_dealdate) || !alarm_dealconductor) throw new Refusal('请填写处理时间和处理人')
      // A long remark is cut to 200 characters, whereas a missing time or name is refused.
      const alarm_dealmark = String(alarmdealmark).slice(0, 200)
      handlings(platform).add({ keyid, alarm_dealdate, alarm_dealconductor, alarm_dealmark })
    },
    withCode200,
  )
}

/** Returns the alarms of vehicles that the user's units had at that time, newest first. */
function findAlarms(platform: Platform, user: User, query: Query): Found[] {
  if (!hasPermission(user.roles, granted)) return []
  const sees = maySeeFleet(platform, user)
  // Vehicles that have left the user's units, found by a current holder out of sight and an
  // earlier one in sight. Without them, alarms from the time before the handover would vanish from
  // the list.
  const handedOn = vehicles(platform).rows.filter((vehicle) => {
    const [now, ...before] = holdersOf(platform, vehicle)
    return !sees(now) && before.some(sees)
  })
  // The vehicle filter runs before the finders, so a request for one car does not derive alarms
  // for the whole fleet.
  const watched = filter([...vehiclesOf(platform, user), ...handedOn], query, {
    carid: ({ carId }, id) => isSameValue(carId, id),
  })
  const types = query.alarmtype ? [query.alarmtype] : Object.keys(sources)
  // An unknown type has no finder and gives an empty list. The vehicle is replaced by its state at
  // the time of the alarm, which the rights check below relies on.
  const raised = types.flatMap((type) =>
    (sources[type]?.(platform, watched, query.startDateStr ?? '') ?? []).map((alarm) => ({
      ...alarm,
      vehicle: vehicleAt(platform, alarm.vehicle.carId, alarm.time),
      type,
      keyid: `${type}-${alarm.source}`,
    })),
  )
  // Drops alarms from periods in which another unit held the vehicle, both before it arrived and
  // after it left.
  const own = raised.filter(({ vehicle }) => sees(vehicle.orgId))
  return filter(own, query, {
    orgName: ({ vehicle }, text) => includes(unitOf(platform, vehicle.orgId).orgName, text),
    startDateStr: ({ time }, bound) => notBefore(time, bound),
    endDateStr: ({ time }, bound) => notAfter(time, bound),
    // Becomes 1 with a handling and 0 without, to match the codes '0' and '1' that `onWire` sends
    // as `STATUS`.
    status: ({ keyid }, code) => isSameValue(Number(Boolean(handlings(platform).find(keyid))), code),
  }).sort((one, other) => Number(other.time > one.time) - Number(other.time < one.time))
}

/** Counts this month's open alarms, as the list shows by default. Undefined without access to alarms. */
export function countOpenAlarms(platform: Platform, user: User) {
  if (!hasPermission(user.roles, granted)) return undefined
  // The first seven characters are year and month, so '2026-03-05 09:00:00' gives '2026-03-01'.
  return findAlarms(platform, user, { status: '0', startDateStr: `${platform.time().slice(0, 7)}-01` }).length
}

/**
 * Finds one alarm by deriving those of its type and date again. An alarm whose cause has
 * disappeared is no longer found and is refused with 404.
 */
function alarmOf(platform: Platform, user: User, { keyid, alarmtype, alarmdate }: Query) {
  const asked = { alarmtype, startDateStr: alarmdate, endDateStr: alarmdate }
  const alarm = findAlarms(platform, user, asked).find((one) => one.keyid === keyid)
  if (!alarm) throw new Refusal('该预警已解除，请刷新列表', 404)
  return alarm
}

function onWire(platform: Platform, { keyid, type, vehicle, place, ...alarm }: Found, all: number): Alarm {
  const handling = handlings(platform).find(keyid)
  return {
    KEYID: keyid,
    COMESOLARID: alarm.source,
    CAR_NO: vehicle.carNo,
    unitName: unitOf(platform, vehicle.orgId).orgName,
    ALARM_TYPE: type,
    alarmStr: labelOf('alarmTypes', type),
    ALARM_DATE: alarm.time,
    ALARM_DESC: alarm.about,
    driver: alarm.driver,
    place: typeof place === 'string' ? place : addressOf(place),
    STATUS: handling ? '1' : '0',
    ALARM_DEALDATE: handling?.alarm_dealdate ?? '',
    TOTALLIST: all,
  }
}

/**
 * Keyed by alarm type. Types without a remark here, 101 and 102, stay open in the sample data.
 */
const remarks: Record<string, string> = {
  103: '已核实，为单位安排的加班用车。',
  104: '路途较远，返程较晚，已提醒合理安排时间。',
  105: '已核实，目的地与派车单一致。',
}

/** Marks the sample alarms that are older than a few days as handled. */
export function seedHandlings(platform: Platform) {
  const supervisor = users(platform).rows.find((user) => hasRole(user, '省级管理员'))!
  // From 45 to 4 days ago, so the latest sample alarms remain open.
  const [from, to] = [45, 4].map((days) => dayBefore(platform.now(), days))
  for (const [alarmtype, alarm_dealmark] of Object.entries(remarks)) {
    for (const { keyid, time } of findAlarms(platform, supervisor, {
      alarmtype,
      startDateStr: from,
      endDateStr: to,
    })) {
      // A negative count steps forward: an alarm of 2026-03-02 is handled on 2026-03-03 at 09:10.
      const alarm_dealdate = `${dayBefore(new Date(time), -1)} 09:10:00`
      const alarm_dealconductor = supervisor.name
      handlings(platform).add({ keyid, alarm_dealdate, alarm_dealconductor, alarm_dealmark })
    }
  }
}
