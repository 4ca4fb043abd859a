/*
 * Checks that the alarm list, the count on the home screen and the usage report stay in step. One
 * test handles an alarm and tries the refused cases first; the other enters a missing trip
 * afterwards and expects its alarm to vanish. Both use `serve`, which wraps a new platform with
 * shortcuts for the list and the count.
 */
import { expect, test } from 'vitest'
import type { VehicleUsage } from '../../../src/features/reports/usage/api.ts'
import type { Alarm } from '../../../src/features/supervision/alarm.ts'
import { emptyPastCar, emptyPastTrip, pastCarDetail } from '../../../src/features/dispatch/pastTrip.ts'
import { servePlatform } from '../../testing.ts'
import { drivers, vehicles } from '../fleet/vehicles.ts'
import { noOrderUses } from '../vehicle-use/noOrderUses.ts'

const days = { startDateStr: '2026-03-01 00:00:00', endDateStr: '2026-03-04 23:59:59' }
const withoutOrder = '101'

async function serve() {
  const { platform, as } = await servePlatform()
  // `asked` is spread last, so a test can replace the default period, as `wide` does below.
  const alarms = (user: string, asked: object = {}): Promise<Alarm[]> =>
    as(user).post('/api/getAlarmCountByPage', { ...days, pagenum: 1, pagesize: 1000, ...asked })
  const badge = async (user: string) => (await as(user).post('/api/getMapDetailInfo', {})).alarmCount
  return { platform, as, alarms, badge }
}

test('users who handle alarms see the number of open alarms on their home screen', async () => {
  const { as, alarms, badge } = await serve()
  for (const user of ['吴敏', '郑军', '赵磊', '孙丽']) {
    const open = await alarms(user, { status: '0' })
    expect(open.length).toBeGreaterThan(0)
    // The first row carries the size of the whole list, so the page must hold all alarms for this
    // to match.
    expect(open[0].TOTALLIST).toBe(open.length)
    expect(await badge(user)).toBe(open.length)
  }
  // Users without this task get no count at all, rather than 0.
  for (const user of ['高琳', '李明']) expect(await badge(user)).toBeUndefined()

  const [alarm] = await alarms('吴敏', { status: '0' })
  const deal = (user: string, changes = {}) =>
    as(user).post('/api/alarmMsgDeal', {
      comesolarid: alarm.COMESOLARID,
      alarmtype: alarm.ALARM_TYPE,
      alarmdate: alarm.ALARM_DATE,
      keyid: alarm.KEYID,
      alarmdealdate: '2026-03-04 10:00:00',
      alarmconductor: '吴敏',
      alarmdealmark: '已核实',
      ...changes,
    })
  // Taken before the four attempts below, of which only one succeeds, so the count must fall by
  // exactly 1.
  const before = await badge('郑军')
  expect((await deal('李明')).msg).toBe('没有该操作的权限')
  expect(await alarms('李明')).toEqual([])
  expect((await deal('吴敏', { alarmconductor: ' ' })).msg).toBe('请填写处理时间和处理人')
  expect((await deal('吴敏')).code).toBe('200')
  expect((await deal('郑军')).msg).toBe('该预警已处理，请刷新列表')
  expect(await badge('郑军')).toBe(before - 1)
})

test('a drive for which no trip was recorded raises an alarm until somebody enters the trip', async () => {
  const { platform, as, alarms } = await serve()
  // Takes the drive from the data of the platform, so the test does not depend on a fixed plate or
  // time.
  const [{ carNo, start, end }] = noOrderUses(platform, as('赵磊').user)
  const [{ carId, orgId }] = vehicles(platform).by('carNo', carNo)
  const wide = { startDateStr: '2026-02-01 00:00:00', alarmtype: withoutOrder, carid: carId }
  const count = async () => {
    const asked = { startTime: '2026-02-01 00:00:00', endTime: days.endDateStr, pageSize: '1000' }
    const rows: VehicleUsage[] = (await as('赵磊').post('/api/carRunReport', asked)).data
    return rows.find((row) => row.carId === carId)!.noapplysendcount
  }
  const drives = await alarms('赵磊', wide)
  expect(drives.map(({ ALARM_DATE }) => ALARM_DATE)).toContain(start)
  // The report counts the same drives as the alarms, provided that both cover the same period.
  expect(await count()).toBe(drives.length)

  const [{ driverId }] = drivers(platform).by('orgId', orgId)
  const car = {
    ...emptyPastCar,
    carid: carId,
    carno: carNo,
    driverId,
    returndate: end,
    serviceMileAge: '12km',
  }
  // The trip starts and ends at the times of the recorded drive, which lets the platform recognise
  // it as the missing one.
  const { bizid } = await as('孙丽').post('/api/patchApply', {
    ...emptyPastTrip,
    orgId: as('赵磊').user.orgId,
    username: '钱进',
    preusetime: start,
    usereason: '1',
    details: [pastCarDetail(car)],
  })
  await as('孙丽').post(`/api/patchSend?bizid=${bizid}`, [car])
  const about = (await alarms('赵磊', { ...wide, alarmtype: '' })).filter(
    ({ ALARM_DATE }) => ALARM_DATE === start,
  )
  expect(about).toEqual([])
  // The drive now belongs to an order, so it must leave the count of drives without one instead of
  // being counted twice.
  expect(await count()).toBe(drives.length - 1)
})
