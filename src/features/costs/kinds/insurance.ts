/*
 * Describes insurance costs as one object: how to search, list, show, enter and delete them. The
 * query of a report presets the filter through `costsByTwoDays`, and `load` turns that filter into
 * a request whose rows `lines` converts to labelled texts. For a new cost, `useCostForm` runs
 * `checks` and, if nothing is wrong, hands a copy of the form and the vehicle's card to `send`.
 * The unit of a new cost comes from persistent storage, not from the card.
 */
import { asPage } from '@/kit/reading/pagedList'
import { post, remove } from '@/outside/backend'
import { persistent } from '@/outside/storage'
import { dataOrCode } from '@/outside/success'
import { withTime } from '../../organisation/vehicleCard'
import { badFee } from '../checks'
import { costKind, type Entered, termDay } from '../costKind'
import { costsByTwoDays } from '../search'

/** Cost of an insurance policy. Requests use other names for several of these fields. */
export interface InsuranceCost {
  id: string
  insuranceNo?: string
  insuranceType?: string
  insuranceCompanyName?: string
  insuranceAmount: string
  insuranceStartTime: string
  insuranceEndTime?: string
  insuranceMemo?: string
  unitName?: string
  carNo: string
  plateColor?: string
  carType?: string
  brandName?: string
  frameNo?: string
  engineId?: string
  loadNumber?: string | number
  registerDate?: string
}

export const insuranceTypes = [
  { text: '交强险', value: '1' },
  { text: '商业险', value: '2' },
  { text: '其他', value: '3' },
]

/**
 * The row type is given in a first call of its own because TypeScript can't take one type argument
 * explicitly and infer the others in the same call.
 */
export const insurance = costKind<InsuranceCost>()({
  title: '保险费用',

  list: {
    // Replaces the `onReset` of `costsByTwoDays`, which only clears, so it must follow the spread.
    // The filter is cleared first; in the other order the search would still use the old values.
    search: () => ({
      ...costsByTwoDays({ insuranceNo: '', insuranceCompany: '', insuranceType: '', insuranceTypeValue: '' }),
      onReset: ({ clear, search }) => (clear(), search()),
    }),
    // The chosen type is sent as `insuranceTypeValue`, for example "2". The filter's own
    // `insuranceType` stays out of the request.
    load(filter, page, pageSize) {
      const asked = {
        carNo: filter.carNo.trim(),
        insuranceNo: filter.insuranceNo.trim(),
        insuranceCompany: filter.insuranceCompany,
        insuranceType: filter.insuranceTypeValue,
        startTime: filter.startTime,
        endTime: filter.endTime,
        unit: filter.orgName,
        unitId: filter.orgId,
      }
      // Leaves out empty conditions. With only the plate "A1" entered, page 0 and size 10, the
      // body is `{ carNo: 'A1', pageNum: 1, pageSize: 10 }`. Paging is added after this step, so
      // it can't be dropped.
      const filled = Object.fromEntries(Object.entries(asked).filter(([, text]) => text))
      return asPage(
        post(
          '/api/carAnalysis/insurance/query',
          { ...filled, pageNum: page + 1, pageSize },
          { success: dataOrCode },
        ),
      )
    },
    lines: (row) => [
      ['车牌号', row.carNo],
      ['保险费用(元)', row.insuranceAmount],
      ['保险种类', row.insuranceType],
      ['单位名称', row.unitName],
      ['保险公司名称', row.insuranceCompanyName],
      ['保险起始日期', termDay(row.insuranceStartTime)],
      ['保险到期日期', termDay(row.insuranceEndTime)],
      ['保险单号', row.insuranceNo],
      ['车架号', row.frameNo],
    ],
  },

  detail: {
    screen: 'insuranceCostDetail',
    title: '保险费用详情',
    lines: (row) => [
      ['车牌号：', row.carNo],
      ['保险费用(元)：', row.insuranceAmount],
      ['保险单号：', row.insuranceNo],
      ['单位名称：', row.unitName],
      ['车牌颜色：', row.plateColor],
      ['车辆类型：', row.carType],
      ['品牌型号：', row.brandName],
      ['车架号：', row.frameNo],
      ['发动机号：', row.engineId],
      ['核载人数：', row.loadNumber],
      ['初次登记日期：', row.registerDate],
      ['保险种类：', row.insuranceType],
      ['保险公司：', row.insuranceCompanyName],
      ['保险起始日期：', termDay(row.insuranceStartTime)],
      ['保险到期日期：', termDay(row.insuranceEndTime)],
      ['备注：', row.insuranceMemo],
    ],
  },

  form: {
    screen: 'insuranceCostAdd',
    blank: {
      insuranceNo: '',
      insuranceType: '',
      insuranceCompany: '',
      startTime: '',
      endTime: '',
      insuranceAmount: '',
      remark: '',
    },
    checks: ({ insuranceAmount }) => [badFee(insuranceAmount, '保险费用(元)')],
    // The form's fields already have the names of the request, such as `startTime` and `remark`,
    // so they are spread unchanged. The body is an array, even for this single record.
    send: (form, card) =>
      post('/api/carAnalysis/insurance/add', [
        {
          ...form,
          unit: persistent.read('groupname'),
          unitId: persistent.read('groupid'),
          unitNature: '',
          carId: card.carId,
          carNo: card.carNo,
          carNoColor: card.platecolor,
          carNoColorStr: card.platecolorStr,
          carType: card.tCarModelId,
          brandName: card.comsolidversion,
          carFrameNo: card.vin,
          engineId: card.engineid,
          loadNumber: card.loadnumber,
          registerDate: withTime(card.initalldate),
        },
      ]),
  },

  deletion: {
    keyOf: (row) => row.id,
    // The id is part of the path here, so it must be encoded: "a/b" becomes "a%2Fb" and stays one
    // segment.
    send: ({ id }) => remove(`/api/carAnalysis/insurance/delete/${encodeURIComponent(id)}`),
    failed: '删除失败！',
  },
})

export type NewInsuranceCost = Entered<typeof insurance>
