/*
 * Describes parking costs and also offers an update of a stored one. Update and deletion both send
 * the complete record, which `whole` prepares by formatting its two times. `load` translates the
 * filter into the names of the request and takes the bounds of the period from `boundsOf`. For a
 * new cost, the bill count and the phone number are checked before the fee.
 */
import { boundsOf, formatTime } from '@/kit/asking/period'
import { constant } from '@/kit/constant'
import { asPage } from '@/kit/reading/pagedList'
import { phoneLine } from '@/kit/showing/lines'
import { post, removeWithBody } from '@/outside/backend'
import { anyReply, code200, dataWithAnyCode } from '@/outside/success'
import { badBills, badFee } from '../checks'
import { costKind, type Entered } from '../costKind'
import { costsByPeriod } from '../search'

/** Parking fee for one stay. */
export interface ParkingCost {
  id: string
  carId: string
  carNo: string
  carNoColor?: string
  orgId?: string
  orgName?: string
  unitName?: string
  departmentName?: string
  fleetName?: string
  parkFee: string
  parkPlace?: string
  parkStartTime: string
  parkEndTime?: string
  billNumber?: string
  driverName?: string
  driverPhone?: string
  /** Path of the stored receipt. */
  annexUrl?: string
}

/**
 * Returns an empty or undefined time unchanged, so `formatTime` isn't called for a stay without an
 * end.
 */
const timeText = (time?: string) => time && formatTime(time)

/** The server expects the whole record, with times in the format "YYYY-MM-DD HH:mm:ss". */
const whole = (row: ParkingCost) => ({
  ...row,
  parkStartTime: timeText(row.parkStartTime),
  parkEndTime: timeText(row.parkEndTime),
})

/**
 * Nothing is merged here: pass the complete row with the changes already made, not just the
 * changed fields.
 */
export const updateParkingCost = (row: ParkingCost) =>
  post('/api/carAnalysis/parkFee/update', whole(row), { success: anyReply })

export const parking = costKind<ParkingCost>()({
  title: '停车费用',

  list: {
    search: () => ({
      ...costsByPeriod({ carValue: '', carType: '', deptValue: '', deptType: '', driverName: '' }),
      pickers: ['carTreeSelect', 'deptSelect'],
    }),
    load(filter, pageNum, pageSize) {
      // The names shift: the filter's `carValue` is sent as `carType` and its `deptValue` as
      // `orgNature`. The filter's own `carType` and `deptType` are not sent.
      const { carNo, carValue: carType, deptValue: orgNature, orgName, driverName } = filter
      const { startTime: parkStartTime, endTime: parkEndTime } = boundsOf(filter)
      const asked = { carNo, carType, orgNature, orgName, driverName, parkStartTime, parkEndTime }
      // This list sends its page number unchanged, whereas `oil` and `other` add one.
      const body = { ...asked, isExport: 0, pageNum, pageSize }
      return asPage(
        post('/api/carAnalysis/parkFee/query', body, { success: dataWithAnyCode, keepsNulls: true }),
      )
    },
    wait: 0,
    refused: ({ msg }) => msg,
    lines: (row) => [
      ['车牌号', row.carNo],
      ['停车费用(元)', row.parkFee],
      ['停车地点', row.parkPlace],
      ['停车开始时间', timeText(row.parkStartTime)],
      ['停车结束时间', timeText(row.parkEndTime)],
      ['单位名称', row.unitName],
      ['所属部门', row.departmentName],
      ['车队', row.fleetName],
      ['票据张数', row.billNumber],
      ['驾驶员姓名', row.driverName],
      ['驾驶员联系方式', row.driverPhone],
    ],
  },

  detail: {
    screen: 'parkingCostDetail',
    title: '停车费用信息',
    lines: (row) => [
      ['车牌号：', row.carNo],
      ['停车费用(元)：', row.parkFee],
      ['所属部门：', row.orgName],
      ['停车地点：', row.parkPlace],
      ['车牌颜色：', row.carNoColor],
      ['票据张数：', row.billNumber],
      ['驾驶员姓名：', row.driverName],
      phoneLine('驾驶员电话：', row.driverPhone),
      ['停车开始时间：', timeText(row.parkStartTime)],
      ['停车结束时间：', timeText(row.parkEndTime)],
    ],
  },

  form: {
    screen: 'parkingCostAdd',
    blank: {
      parkPlace: '',
      parkFee: '',
      billNumber: '',
      driverName: '',
      driverPhone: '',
      parkStartTime: '',
      parkEndTime: '',
    },
    driverOf: (card) => card,
    // Only the first fault is shown. The pattern allows whole numbers from 1 without leading
    // zeros: "12" passes, while "", "0", "03" and "2.5" fail. `badBills` is thus reached only with
    // a count that has passed this test.
    checks: ({ parkFee, billNumber, driverPhone }) => [
      !/^[1-9]\d*$/.test(billNumber) && ['票据张数必须为正整数！', '票据张数'],
      !constant.mobileReg.test(driverPhone) && ['手机号码格式错误！', '驾驶员电话'],
      badFee(parkFee, '停车费用(元)'),
      badBills(billNumber),
    ],
    // The card's `platecolorStr` is sent as `carNoColor`, whereas `oil` and `other` use
    // `platecolor` under that name. The single record is wrapped in an array.
    send: (form, { carId, carNo, platecolorStr: carNoColor, orgId, orgName }) =>
      post('/api/carAnalysis/parkFee/add', [{ ...form, carId, carNo, carNoColor, orgId, orgName }]),
  },

  deletion: {
    keyOf: (row) => row.id,
    // The deletion sends a body instead of an id in the path or query, hence `removeWithBody`. The
    // times have to be formatted as for an update.
    send: (row) => removeWithBody('/api/carAnalysis/parkFee/delete', whole(row), { success: code200 }),
    failed: '删除失败！',
  },
})

export type NewParkingCost = Entered<typeof parking>
