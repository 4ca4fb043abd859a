/*
 * Describes the costs that fit no other kind. The filter has no fields beyond vehicle, unit and
 * period, and `load` rewrites the period with `slashed` before sending it. A new cost takes its
 * driver from the vehicle's card as a suggestion and its unit and area from the card directly.
 * Failed queries are explained with the message of the reply.
 */
import { asPage } from '@/kit/reading/pagedList'
import { closeAndSearch } from '@/kit/reading/searchList'
import { phoneLine } from '@/kit/showing/lines'
import { get, post, remove } from '@/outside/backend'
import { dataWithAnyCode } from '@/outside/success'
import { badBills, badFee } from '../checks'
import { costKind, type Entered } from '../costKind'
import { costsByPeriod, slashed } from '../search'

/** A cost that belongs to no other kind. */
export interface OtherCost {
  id: string
  carNo: string
  carNoColorName?: string
  orgName?: string
  place?: string
  price: string
  billNumber?: string
  startDate: string
  driverName?: string
  driverPhone?: string
  reason?: string
  /** Path of the stored receipt. */
  annexUrl?: string
}

export const other = costKind<OtherCost>()({
  title: '其他费用',

  list: {
    search: () => ({ ...costsByPeriod({}), onAnswer: closeAndSearch }),
    load(filter, page, pageSize) {
      const { carNo, orgName, orgId } = filter
      // The format depends on the kind of period. A search by month sends "2024-03-01" as
      // "2024/3/01", a search by year sends "2024/01/01", and a search by single days keeps
      // "2024-03-01".
      const [startTime, endTime] = slashed(filter)
      // The conditions that this search doesn't offer are sent as empty strings.
      const asked = { carNo, carModel: '', institutionalnature: '', orgName, orgId, driverName: '' }
      const query = { ...asked, startTime, endTime, pageNum: page + 1, pageSize }
      return asPage(get('/api/getTalOthercostInfoList', { query, success: dataWithAnyCode }))
    },
    wait: 0,
    refused: ({ msg }) => msg,
    lines: (row) => [
      ['车牌号', row.carNo],
      ['费用(元)', row.price],
      ['地点', row.place],
      ['原因', row.reason],
      ['发生时间', row.startDate],
    ],
  },

  detail: {
    screen: 'otherCostDetail',
    title: '其他费用信息',
    lines: (row) => [
      ['车牌号：', row.carNo],
      ['费用(元)：', row.price],
      ['单位名称：', row.orgName],
      ['地点：', row.place],
      ['车牌颜色：', row.carNoColorName],
      ['票据张数：', row.billNumber],
      ['开始时间：', row.startDate],
      ['驾驶员姓名：', row.driverName],
      phoneLine('驾驶员联系方式：', row.driverPhone),
      ['原因：', row.reason],
    ],
  },

  form: {
    screen: 'otherCostAdd',
    blank: {
      place: '',
      price: '',
      billNumber: '',
      startDate: '',
      driverName: '',
      driverPhone: '',
      reason: '',
    },
    // Accepts the card's driver even if the name or the phone number is missing, unlike the rule
    // in `oil`. `useCostForm` puts '' in place of a missing one.
    driverOf: (card) => card,
    // The fee comes first, so with two faults the user is told about the fee.
    checks: ({ price, billNumber }) => [badFee(price, '费用(元)'), badBills(billNumber)],
    // The form has a single date, `startDate`, so `endDate` is sent empty. The vehicle's fields
    // follow the spread and would win over form fields of the same name.
    send: (form, card) =>
      post('/api/insertOneTalOthercostInfo', {
        ...form,
        endDate: '',
        carId: card.carId,
        carNo: card.carNo,
        carNoColor: card.platecolor,
        carNoColorStr: card.platecolorStr,
        areaCode: card.areaCode,
        orgId: card.orgId,
        orgName: card.orgName,
        unitName: card.unitName,
      }),
  },

  deletion: {
    keyOf: (row) => row.id,
    send: ({ id }) => remove('/api/deleteTalOthercostInfo', { query: { id } }),
  },
})

export type NewOtherCost = Entered<typeof other>
