/*
 * Describes the costs of repairs and services, from the search to the deletion. `load` sends the
 * filter as a GET query, with unused conditions as empty strings, and `lines` formats the rows of
 * the answer. A new cost combines the form with data of the vehicle's card, including the unit.
 * Deletion is tied to the user: it is offered by comparing a row's `createby` with the stored user
 * id.
 */
import { cents } from '@/kit/money'
import { publicFun } from '@/kit/publicFun'
import { asPage } from '@/kit/reading/pagedList'
import { closeAndSearch } from '@/kit/reading/searchList'
import { get, post, remove } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { badFee } from '../checks'
import { costKind, type Entered } from '../costKind'
import { costsByTwoDays } from '../search'

/** Cost of a repair (维修) or a service (保养). */
export interface MaintenanceCost {
  /**
   * Serves both as the key for deletion and as the order number shown to the user.
   */
  maintenanceId: string
  /** Id of the user who entered the cost. Only this user may delete it. */
  createby?: string | number
  carNo: string
  carNoColor?: string
  vin?: string
  maintenanceType?: string | number
  repairBeginTime: string
  repairEndTime?: string
  repairCompanyName?: string
  price: string
  questionDesc?: string
}

/**
 * The values must agree with the codes that the `lines` functions test: 1 is a repair and 2 is a
 * service. `send` turns them into numbers, while the filter sends them as text.
 */
export const maintenanceTypes = [
  { text: '维修', value: '1' },
  { text: '保养', value: '2' },
]

export const maintenance = costKind<MaintenanceCost>()({
  title: '维保费用',

  list: {
    search: () => ({
      ...costsByTwoDays({ maintenanceCostNo: '', checkType: '', checkTypeValue: '', maintenanceFee: '' }),
      onAnswer: closeAndSearch,
    }),
    // The page number is sent as it arrives, without adding one as `insurance` and `oil` do.
    load(filter, pageNum, pageSize) {
      // Several names change on the way: `orgId` becomes `departmentId`, and `checkTypeValue`
      // becomes `orderType`. The filter's `checkType` is not sent.
      const query = {
        carNo: filter.carNo,
        departmentId: filter.orgId,
        institutionalNature: '',
        departmentName: filter.orgName,
        carModel: '',
        starttime: filter.startTime,
        endtime: filter.endTime,
        orderType: filter.checkTypeValue,
        maintenanceShop: '',
        maintenanceCostNo: filter.maintenanceCostNo,
        maintenanceFee: filter.maintenanceFee,
        pageNum,
        pageSize,
      }
      return asPage(get('/api/getCarMaintenanceCostList', { query }))
    },
    // `Number` makes the code 1 and the text "1" equal, since `maintenanceType` may be either.
    lines: (row) => [
      ['车牌号', row.carNo],
      ['维保费用(元)', row.price],
      ['维保类型', Number(row.maintenanceType) === 1 ? '维修' : '保养'],
      ['故障描述', row.questionDesc],
      ['维修厂名称', row.repairCompanyName],
      ['维保开始日期', publicFun.formatTimeShort(row.repairBeginTime)],
      ['维保结束日期', publicFun.formatTimeShort(row.repairEndTime)],
      ['维保单号', row.maintenanceId],
    ],
  },

  detail: {
    screen: 'maintenanceCostDetail',
    title: '维保费用信息',
    lines: (row) => [
      ['车牌号：', row.carNo],
      ['维保费用(元)：', row.price],
      ['维保单号：', row.maintenanceId],
      ['车牌颜色：', row.carNoColor],
      ['车架号：', row.vin],
      ['维保类型：', Number(row.maintenanceType) === 2 ? '保养' : '维修'],
      ['维保开始日期：', publicFun.formatTimeShort(row.repairBeginTime)],
      ['维保结束日期：', publicFun.formatTimeShort(row.repairEndTime)],
      ['维修厂名称：', row.repairCompanyName],
      ['故障描述：', row.questionDesc],
    ],
  },

  form: {
    screen: 'maintenanceCostAdd',
    blank: {
      maintenanceType: '',
      repairBeginTime: '',
      repairEndTime: '',
      repairCompanyName: '',
      price: '',
      questionDesc: '',
    },
    // The form shows the first fault in this list, so an invalid fee is reported before the limit
    // is tested. Both sides of the comparison go through `cents`, and the limit itself is allowed:
    // 50000 passes, 50000.01 doesn't.
    checks: ({ price }) => [
      badFee(price, '维保费用(元)'),
      cents(price) > cents(50000) && ['金额不能大于50000', '维保费用(元)'],
    ],
    send: (form, card) =>
      post('/api/insertCarMaintenanceCost', {
        ...form,
        maintenanceType: Number(form.maintenanceType),
        carId: card.carId,
        carNo: card.carNo,
        carNoColor: card.platecolor,
        vin: card.vin,
        carModel: card.tCarModelId,
        departmentId: card.orgId,
        departmentName: card.orgName,
      }),
  },

  deletion: {
    keyOf: (row) => row.maintenanceId,
    // `createby` may be a number while the stored id is compared as text, so 17 must become "17"
    // to match. Without a stored id nothing matches, because the left side is always a string.
    isOffered: ({ createby }) => String(createby) === persistent.read('userId'),
    // The endpoint takes the id under the name `BIZId`, in the query instead of the path.
    send: (row) =>
      remove('/api/deleteMaintenanceCostByMaintenanceId', { query: { BIZId: row.maintenanceId } }),
  },
})

export type NewMaintenanceCost = Entered<typeof maintenance>
