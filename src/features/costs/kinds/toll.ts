/*
 * Describes tolls, which use the older interface through the helpers of `older`. Form fields
 * already have the names that the server expects, and `model` adds the prefix when they are sent.
 * Vehicle data comes from the picker alone, without a request for the card.
 */
import { constant } from '@/kit/constant'
import { postForm } from '@/outside/backend'
import { badFee } from '../checks'
import { costKind } from '../costKind'
import { deletionAt, driverLines, listOlder, model, type OlderCost, olderSearch } from '../older'

/** Toll for a road or a bridge. */
export interface Toll extends OlderCost {
  Value: string
  /** The number of receipts. */
  CardNumber?: string
  unitName?: string
  departmentName?: string
  fleetName?: string
}

export const toll = costKind<Toll>()({
  title: '过路过桥费用',

  list: {
    search: () => olderSearch({}),
    load: (filter, page, size) => listOlder('CarCross/GetDataList.aspx', filter, page, size),
    lines: (row) => [
      ['车牌号', row.CarNo],
      ['过路过桥费用', row.Value],
      ['费用发生时间', row.ValueCreateTime],
      ['费用发生地点', row.ValuePosition],
      ['单位名称', row.unitName],
      ['所属部门', row.departmentName],
      ['所属车队', row.fleetName],
      ['票据张数', row.CardNumber],
      ['驾驶员姓名', row.DriverName],
      ['联系人手机号', row.ConnectNumber],
    ],
  },

  detail: {
    screen: 'roadBridgeCostDetail',
    title: '过路过桥费用信息',
    lines: (row) => [
      ['车牌号：', row.CarNo],
      ['过路过桥费用：', row.Value],
      ['单位名称：', row.GroupName],
      ['费用发生时间：', row.ValueCreateTime],
      ['费用发生地点：', row.ValuePosition],
      ['票据张数：', row.CardNumber],
      ...driverLines(row),
    ],
  },

  form: {
    screen: 'roadBridgeCostAdd',
    blank: {
      ValueCreateTime: '',
      ValuePosition: '',
      Value: '',
      CardNumber: '',
      DriverName: '',
      ConnectNumber: '',
    },
    // Returns the picked data as the card. Use the form with the picker `carSelectList`: only its
    // keys include the unit, and with another picker `unitId` and `unitName` would stay empty.
    vehicleOf: async (picked) => picked,
    checks: ({ ConnectNumber, Value }) => [
      !constant.mobileReg.test(ConnectNumber) && ['手机号码格式错误！', '联系人手机号'],
      badFee(Value, '过路过桥费用'),
    ],
    // Renames the picked data for the request: `carId` becomes `CarID` and, after `model`,
    // "model.CarID". The form's `Value` is sent as "model.Value".
    send: (form, { carId: CarID, carNo: CarNo, unitId: GroupID, unitName: GroupName }) =>
      postForm('CarCross/SubmitAdd.aspx', model({ CarID, CarNo, GroupID, ...form, GroupName })),
  },

  deletion: deletionAt('CarCross/SubmitDelete.aspx'),
})
