/*
 * Describes the costs of refuelling and charging, and decides whether an entered driver is the
 * vehicle's own. Picking a vehicle lets `useCostForm` fill in the fuel card through `fill` and the
 * driver through `driverOf`. The user may still change the driver, so `send` compares the form
 * with the card again through `drivesOwn` before it adds a driver's id. Deleting a cost takes two
 * fields of the row, `areacode` and `infoId`.
 */
import { firstAndLastDay } from '@/kit/asking/period'
import { publicFun } from '@/kit/publicFun'
import { asPage } from '@/kit/reading/pagedList'
import { closeAndSearch } from '@/kit/reading/searchList'
import { phoneLine } from '@/kit/showing/lines'
import { get, post, remove } from '@/outside/backend'
import { code0, code200 } from '@/outside/success'
import type { VehicleCard } from '../../organisation/vehicleCard'
import { badFee } from '../checks'
import { costKind, type Driver, type Entered } from '../costKind'
import { costsByPeriod, withShortMonth } from '../search'

/** Cost of refuelling or charging a vehicle. */
export interface OilCost {
  areacode: string
  infoId: string
  carNo: string
  carNoColor?: string
  unitName?: string
  oilCardId?: string
  oilDate: string
  oilPrice: string
  /** Litres or kilowatt hours. */
  oilRise?: string
  oilPlace?: string
  oilType?: string
  driverName?: string
  driverPhone?: string
}

/** Ignores a driver without a name or without a phone number. */
const driverOf = (card: Partial<VehicleCard>) => (card.driverName && card.driverPhone ? card : {})

/** True if the entered driver is the one on the vehicle's card. Requests contain a driver's id only then. */
export function drivesOwn({ driverName, driverPhone }: Driver, card: Partial<VehicleCard> = {}) {
  // Without a complete driver on the card, `own` is empty and its fields are undefined. An empty
  // form field is '' and not undefined, so the result is false even if nobody was entered. The
  // phone numbers compare exactly because `useCostForm` has already removed separators and the
  // country code from the card's number.
  const own = driverOf(card)
  return own.driverName === driverName && own.driverPhone === driverPhone
}

export const oil = costKind<OilCost>()({
  title: '能耗费用',

  list: {
    search: () => ({
      ...costsByPeriod({ oilNumber: '', oilType: '', oilTypeValue: '' }),
      onAnswer: closeAndSearch,
    }),
    load(filter, page, pageSize) {
      // In a search by month, "2024-03-31" becomes "2024-3-31", while "2024-10-31" has no leading
      // zero to lose. Other searches keep the day unchanged.
      const [starttime, endtime] = firstAndLastDay(filter).map((day) => withShortMonth(filter, day))
      const query = {
        carno: filter.carNo,
        departmentName: filter.orgName,
        departmentId: filter.orgId,
        starttime,
        endtime,
        institutionalNature: '',
        oilcardId: filter.oilNumber,
        carModelId: '',
        oilType: filter.oilTypeValue,
        pageNum: page + 1,
        pageSize,
      }
      return asPage(get('/api/getCarEnergyCost', { query, success: code0 }))
    },
    wait: 1000,
    // The reason of a failure need not have a `code`, so its presence is tested first. Only code
    // 1, as number or text, gets this message; other failures return an empty string.
    refused: (reason) => ('code' in reason && Number(reason.code) === 1 ? '查询失败' : ''),
    lines: (row) => [
      ['车牌号', row.carNo],
      ['加充费用(元)', row.oilPrice],
      ['加充时间', publicFun.formatTimeShort(row.oilDate)],
      ['能源种类', row.oilType],
      ['加充数量(升/度)', row.oilRise],
      ['加充地点', row.oilPlace],
      ['单位名称', row.unitName],
      ['加充卡号', row.oilCardId],
    ],
  },

  detail: {
    screen: 'oilCostDetail',
    title: '能耗费用信息',
    lines: (row) => [
      ['车牌号：', row.carNo],
      ['加充费用(元)：', row.oilPrice],
      ['单位名称：', row.unitName],
      ['加充卡号：', row.oilCardId],
      ['车牌颜色：', row.carNoColor],
      ['加充数量(升/度)：', row.oilRise],
      ['驾驶员姓名：', row.driverName],
      phoneLine('驾驶员联系方式：', row.driverPhone),
      ['能源加充时间：', publicFun.formatTimeShort(row.oilDate)],
      ['加充地点：', row.oilPlace],
      ['能源种类：', row.oilType],
    ],
  },

  form: {
    screen: 'oilCostAdd',
    blank: {
      oilCardId: '',
      oilPrice: '',
      oilRise: '',
      driverName: '',
      driverPhone: '',
      oilDate: '',
      oilPlace: '',
      oilType: '',
    },
    // `useCostForm` also calls this with an empty card, to learn from the keys which fields to
    // clear when the vehicle changes. The key must therefore be returned even if its value is
    // undefined.
    fill: ({ oilcardno }) => ({ oilCardId: oilcardno }),
    driverOf,
    // The quantity test is written as "not greater than 0" to catch text as well: "abc" becomes
    // NaN, for which `<= 0` would be false and let it pass. An empty field counts as 0 and is
    // rejected too.
    checks: ({ oilType, oilPrice, oilRise }) => [
      !oilType && ['能源种类不能为空!', '能源种类'],
      badFee(oilPrice, '加充费用(元)'),
      !(Number(oilRise) > 0) && ['请填写正确的升数！', '加充数量(升/度)'],
    ],
    send(form, card) {
      // A driver who isn't the one on the card is sent by name and phone only, with an empty
      // `driverId`. Otherwise the id of the card's driver would be stored with another person's
      // name.
      const vehicle = {
        carId: card.carId,
        carNo: card.carNo,
        carNoColor: card.platecolor,
        carNoColorstr: card.platecolorStr,
        departmentId: card.orgId,
        departmentName: card.orgName,
        driverId: drivesOwn(form, card) ? (card.driverId ?? '') : '',
      }
      return post('/api/insertOneOilInfo', { ...form, ...vehicle }, { success: code200 })
    },
    refused: '新增失败！',
  },

  deletion: {
    keyOf: (row) => row.infoId,
    send: ({ areacode, infoId }) => remove('/api/deleteOilInfoByPrimaryKey', { query: { areacode, infoId } }),
  },
})

export type NewOilCost = Entered<typeof oil>
