import type { Choice } from '@/kit/reading/dictionary'
import type { DictionaryName } from '@/outside/dictionaryTypes'
import type { RouteName } from '@/shell/navigation'
import { isDriver, isOrganisation, isVehicle, type OrgNode } from './organisation'

interface Filter {
  /** Content of the text field. */
  text: string
  orgId: string
  /** The selected options, in the order of `BaseTree.choices`. */
  chosen: { value: string; name: string }[]
}

interface BaseTree {
  title: string
  subject: 'Unit' | 'Car' | 'Driver'
  /** The text field of the filter, if it has one. */
  typed?: { label: string; placeholder: string }
  choices: {
    label: string
    placeholder: string
    /** Part of the field's keys in temporary storage, such as `info-KEYValue`. */
    key: string
    /** The options, or the dictionary that contains them. */
    from: DictionaryName | Choice[]
  }[]
  /** Initial text of the choice fields. */
  unchosen: string
  /** Returns the request parameters other than `orgName` and `orgNature`. */
  asks: (filter: Filter) => object
  detail: RouteName
  /** Returns the query for `detail`, or `undefined` if a tap on the node opens nothing. */
  opens: (node: OrgNode) => Record<string, string | number> | undefined
  showsZero?: boolean
}

const carStates = [
  { text: '请选择', value: '' },
  { text: '空闲中', value: '0' },
  { text: '出车中', value: '1' },
]

export type BaseTreeName = 'baseInfoOrgTree' | 'baseInfoCarTree' | 'baseInfoDriverTree'

/** Settings of `baseInfoTree.vue` for units, vehicles and drivers. */
export const baseTrees: Record<BaseTreeName, BaseTree> = {
  baseInfoOrgTree: {
    title: '单位总数',
    subject: 'Unit',
    choices: [{ label: '机构级别：', placeholder: '请选择机构级别', key: 'isApproval', from: 'unitLevels' }],
    unchosen: '',
    asks: ({ chosen: [level] }) => ({ orgLevel: level.name }),
    detail: 'baseInfoOrgList',
    opens: (node) => (isOrganisation(node) ? { orgId: node.orgId! } : undefined),
    showsZero: true,
  },
  baseInfoCarTree: {
    title: '车辆总数',
    subject: 'Car',
    typed: { label: '车牌号：', placeholder: '请输入车牌号' },
    choices: [
      { label: '车辆类型：', placeholder: '请选择车辆类型', key: 'isApproval', from: 'vehicleTypes' },
      { label: '车辆状态：', placeholder: '请选择车辆状态', key: 'carStatus', from: carStates },
      { label: '动力类型：', placeholder: '请选择动力类型', key: 'powerType', from: 'powerTypes' },
      { label: '使用性质：', placeholder: '请选择使用性质', key: 'useType', from: 'useNatures' },
    ],
    unchosen: '请选择',
    asks: ({ text, chosen }) => {
      const [carType, carStatus, powerType, carUseNature] = chosen.map(({ value }) => value)
      return { carNo: text, carType, carStatus, powerType, carUseNature }
    },
    detail: 'carDetail',
    opens: (node) => (isVehicle(node) ? { carId: node.carId } : undefined),
  },
  baseInfoDriverTree: {
    title: '司机总数',
    subject: 'Driver',
    typed: { label: '司机姓名：', placeholder: '请输入司机姓名' },
    choices: [],
    unchosen: '',
    asks: ({ text, orgId }) => ({ driverName: text, orgId }),
    detail: 'baseInfoDriverList',
    opens: (node) => (isDriver(node) ? { driverId: node.id } : undefined),
  },
}
