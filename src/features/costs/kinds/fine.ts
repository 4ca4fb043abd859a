/*
 * Describes traffic violations for the shared cost screens, using the older interface and its
 * field names. Searching, listing and deleting are left to the helpers in `older`, to which this
 * adds the violation type. Before a new one is sent, `vehicleOf` looks up the vehicle's unit,
 * which `send` then submits as `GroupID`.
 */
import type { Choice } from '@/kit/reading/dictionary'
import { postForm } from '@/outside/backend'
import { readPlateOfCar } from '../../organisation/api'
import { costKind } from '../costKind'
import { deletionAt, driverLines, listOlder, model, type OlderCost, olderSearch } from '../older'

/** A traffic violation. It has no amount. */
export interface Fine extends OlderCost {
  ValueType: string
  ValueDescription?: string
}

/**
 * Text and value are the same, so the type can be shown as stored, without a lookup.
 */
export const violationTypes: Choice[] = ['超速', '闯红灯', '违反道路标识', '违停', '其他'].map((text) => ({
  text,
  value: text,
}))

export const fine = costKind<Fine>()({
  title: '违章费用',

  list: {
    search: () => olderSearch({ type: '' }),
    // Takes the type out of the common filter, because the endpoint expects it as `ValueType`.
    load: ({ type: ValueType, ...filter }, page, size) =>
      listOlder('CarViolation/GetDataList.aspx', filter, page, size, { ValueType }),
    lines: (row) => [
      ['车牌号', row.CarNo],
      ['违章类型', row.ValueType],
      ['违章时间', row.ValueCreateTime],
      ['违章地点', row.ValuePosition],
      ['违章描述', row.ValueDescription],
      ['单位名称', row.GroupName],
      ['驾驶员姓名', row.DriverName],
      ['联系人手机号', row.ConnectNumber],
    ],
  },

  detail: {
    screen: 'illegalCostDetail',
    title: '违章费用信息',
    lines: (row) => [
      ['车牌号：', row.CarNo],
      ['违章类型：', row.ValueType],
      ['单位名称：', row.GroupName],
      ['违章时间：', row.ValueCreateTime],
      ['违章地点：', row.ValuePosition],
      ['违章描述：', row.ValueDescription],
      ...driverLines(row),
    ],
  },

  form: {
    screen: 'illegalCostAdd',
    blank: {
      ValueCreateTime: '',
      ValuePosition: '',
      ValueType: '',
      ValueDescription: '',
      DriverName: '',
      ConnectNumber: '',
    },
    // A failed reply or an empty `GROUPID` does not stop the entry: `||` then takes the picked
    // unit.
    async vehicleOf(picked) {
      const reply = await readPlateOfCar(picked.carId)
      // Fallback: the picker also returned the unit.
      return { ...picked, unitId: (reply.ok && reply.body.GROUPID) || picked.unitId }
    },
    // Nothing is checked beyond the required fields, as there is no amount to test.
    checks: () => [],
    send: (form, { carId: CarID, unitId: GroupID }) =>
      postForm('CarViolation/SubmitAdd.aspx', model({ CarID, GroupID, ...form })),
  },

  deletion: deletionAt('CarViolation/SubmitDelete.aspx'),
})
