/*
 * Describes tolls for the shared cost screens: how they are searched, listed, shown, entered and
 * deleted. A search passes through `etcSpan`, which turns the chosen period into the dates that
 * the endpoint reads. A new cost joins the typed form with the data of the vehicle's card, and
 * `NewEtcCost` is derived from the form's blank values, so a field added there changes the request
 * type as well.
 */
import dayjs from 'dayjs'
import { firstAndLastDay, type Period, periodTypes } from '@/kit/asking/period'
import { publicFun } from '@/kit/publicFun'
import { asPage } from '@/kit/reading/pagedList'
import { phoneLine } from '@/kit/showing/lines'
import { get, post, remove } from '@/outside/backend'
import { badBills, badFee } from '../checks'
import { costKind, type Entered } from '../costKind'
import { costsByPeriod } from '../search'

/** Toll for one drive on a toll road. */
export interface EtcCost {
  etcId: string
  carNo: string
  carnoColor?: string
  unitName?: string
  etcNo?: string
  amount: string
  billNumber?: string
  driverName?: string
  driverPhone?: string
  entryTime: string
  exitTime?: string
  drivingPath?: string
}

/** The endpoint treats each year as a leap year: a search for February ends on the 29th. */
export function etcSpan(period: Period) {
  const { selectyearvalue, selectmonthvalue, timeTypevalue } = period
  const year = selectyearvalue && String(Number(selectyearvalue) + 1)
  const first = dayjs(`2020-${selectmonthvalue}-01`)
  // For month 02 this gives 02-01 and 02-29, since 2020 has a leap day, and for month 04 it gives
  // 04-01 and 04-30. Without a month `first` is no valid date, so the list has to stay empty.
  const days = selectmonthvalue ? [first, first.endOf('month')].map((day) => day.format('MM-DD')) : []
  // The defaults cover a monthly search without a month, where `days` is empty: both ends become
  // blank instead of `undefined`. Other period types, or a missing year, take their days from
  // `firstAndLastDay`.
  const [starttime = '', endtime = ''] =
    Number(timeTypevalue) === periodTypes.month && year
      ? days.map((day) => `${year}-${day}`)
      : firstAndLastDay(period)
  return { year, session: '', month: days.join(), starttime, endtime }
}

/**
 * Blank values for the year and month fields of the filter, which `etcSpan` reads as "not chosen".
 */
const noYearOrMonth = { selectyear: '', selectyearvalue: '', selectmonth: '', selectmonthvalue: '' }

export const etc = costKind<EtcCost>()({
  title: 'ETC费用',

  list: {
    search: () => ({
      ...costsByPeriod({ etcNumber: '', ...noYearOrMonth }),
      kept: ['selectquarter', 'selectquartervalue'],
    }),
    load(filter, pageNum, pageSize) {
      // The filter calls the card number `etcNumber`, the endpoint `etcNo`.
      const { carNo, orgName, orgId, etcNumber: etcNo } = filter
      // Criteria that this search has no input for. They are sent blank.
      const unoffered = { carModelId: '', institutionalNature: '', driverName: '' }
      const query = { ...etcSpan(filter), carNo, orgName, orgId, etcNo, ...unoffered, pageNum, pageSize }
      return asPage(get('/api/getCarETCCostList', { query }))
    },
    wait: 0,
    failed: '查询失败',
    lines: (row) => [
      ['车牌号', row.carNo],
      ['ETC费用(元)', row.amount],
      ['行驶路径', row.drivingPath],
      ['入口时间', publicFun.formatTimeShort(row.entryTime)],
      ['出口时间', publicFun.formatTimeShort(row.exitTime)],
      ['ETC卡号', row.etcNo],
    ],
  },

  detail: {
    screen: 'etcCostDetail',
    title: 'ETC费用信息',
    lines: (row) => [
      ['车牌号：', row.carNo],
      ['费用(元)：', row.amount],
      ['单位名称：', row.unitName],
      ['ETC卡号：', row.etcNo],
      ['车牌颜色：', row.carnoColor],
      ['票据张数：', row.billNumber],
      ['驾驶员姓名：', row.driverName],
      phoneLine('驾驶员联系方式：', row.driverPhone),
      ['入口时间：', publicFun.formatTimeShort(row.entryTime)],
      ['出口时间：', publicFun.formatTimeShort(row.exitTime)],
      ['行驶路径：', row.drivingPath],
    ],
  },

  form: {
    screen: 'etcCostAdd',
    blank: {
      etcNo: '',
      amount: '',
      billNumber: '',
      driverName: '',
      driverPhone: '',
      entryTime: '',
      exitTime: '',
      drivingPath: '',
    },
    fill: ({ etcNumber }) => ({ etcNo: etcNumber }),
    // The card is passed on whole, because the driver's name and number need no renaming.
    driverOf: (card) => card,
    // A blank or zero amount fails, as `Number('')` is 0. The path is trimmed first, so one made
    // of spaces fails too.
    checks: ({ amount, billNumber, drivingPath }) => [
      badFee(amount, '费用(元)'),
      badBills(billNumber),
      !drivingPath.trim() && ['请填写行驶路径！', '行驶路径'],
    ],
    // The times go out twice, as picked and in short form. Keys after the spread would win over
    // form fields of the same name, so new form fields must not reuse them.
    send: (form, card) =>
      post('/api/insertOneETCCost', {
        ...form,
        entryTimeShort: publicFun.formatTimeShort(form.entryTime),
        exitTimeShort: publicFun.formatTimeShort(form.exitTime),
        costCreatetime: '',
        carId: card.carId,
        carNo: card.carNo,
        carnoColor: card.platecolor,
        carnoColorstr: card.platecolorStr,
        departmentId: card.orgId,
        departmentName: card.orgName,
        unitName: card.unitName,
      }),
    done: '新增成功',
  },

  deletion: {
    keyOf: (row) => row.etcId,
    // The path speaks of plate and time, but the row is found by `etcId` alone.
    send: ({ etcId }) => remove('/api/deleteETCCostByCarNoAndTime', { query: { etcId } }),
    done: '删除成功',
  },
})

export type NewEtcCost = Entered<typeof etc>
