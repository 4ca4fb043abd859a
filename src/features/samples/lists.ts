import type { Lines } from '@/kit/showing/lines'
import type { RouteName } from '@/shell/navigation'
import { choice, days, type Field, mobile, person, typed, unit } from './fields'

interface SampleList {
  title: string
  /** Content of all rows. The line "状态" is shown as the status of the card. */
  row: Lines
  opens: RouteName
  /** Screen that the plus icon opens. Without it, the icon is hidden. */
  adds?: RouteName
  filter?: Field[]
  /** `keepingTexts`: the button "重置" keeps text fields. `anew`: the button "查询" reloads the list. */
  filters?: 'keepingTexts' | 'anew'
  /** Shows a search box for a plate. */
  hasSearch?: true
  /** Milliseconds until the next ten rows appear. */
  delay?: number
}

const option = (label: string) => choice(label, ['Option2', 'Option3'])
const engines = choice('排气量', ['1.5', '2.0'])
const vehicleTypes = choice('车辆类型', ['小轿车', '商务车'])
const sources = choice('资金来源', ['财政', '拨款'])
const submitted = choice('状态', ['未提交', '已提交'])
const disposed = choice('状态', ['未处置', '已处置'])
const fuels = choice('动力类型', ['燃油', '电动'])
const [applied, bought] = [days('申请时间'), days('购置时间')]
/** Fields for a period whose dates show the year. */
const fullDays = (label: string) =>
  days(label, '点击选择开始时间', '点击选择结束时间').map((field) => ({ ...field, hasYear: true }))
const appliedInFull = fullDays('申请时间')

const purchase: Lines = [
  ['申请单号', '202009140001'],
  ['申请单位', unit],
  ['联系人', person],
  ['联系电话', mobile],
  ['品牌型号', '示例品牌'],
  ['状态', '未提交'],
]
const disposal: Lines = [
  ['车架号', '202009140001'],
  ['申请单位', unit],
  ['申请人', person],
  ['联系电话', mobile],
  ['申请时间', '2020-09-30'],
  ['处置方式', '拍卖'],
  ['状态', '未审批'],
]
const request = (first: string, plate: string): Lines => [
  [first, unit],
  [plate, '示A·12345'],
  ['联系人', person],
  ['出发时间', '2020-09-14 08:30:00'],
]

export const lists: Record<string, SampleList> = {
  oilApprovalList: {
    title: '加油审批',
    row: request('加油部门', '车辆号码'),
    opens: 'oilReportPage',
    hasSearch: true,
  },
  oilBackcourtList: {
    title: '加油回场',
    row: request('加油部门', '车辆牌号'),
    opens: 'oilBackcountPage',
    hasSearch: true,
  },
  publicCarPer: {
    title: '公车指数',
    row: [
      ['公车指数类型', '公务出行指数'],
      ['单位信息', unit],
      ['时间', '2020-09-01至2020-09-02'],
      ['环比增长率', '5%'],
    ],
    opens: 'scoreDetail',
    filter: [typed('类型'), ...applied],
    filters: 'keepingTexts',
  },
  leasingCompany: {
    title: '租赁公司管理',
    row: [
      ['公司名称', '测试公司'],
      ['所属公司', '测试租赁公司'],
      ['公司联系人', person],
      ['联系电话', '0791000000'],
      ['公司地址', '示例路1号'],
      ['创建时间', '1000-01-01'],
    ],
    opens: 'orderDetail',
    adds: 'addCompany',
    delay: 100,
  },
  purchaseCarList: {
    title: '购置车辆',
    row: purchase,
    opens: 'purchaseCarDetail',
    filter: [
      ...['申请单号', '申请单位', '品牌型号'].map((label) => typed(label)),
      ...[vehicleTypes, engines, sources, ...appliedInFull, submitted],
    ],
  },
  purchaseCarQueryList: {
    title: '购置查询',
    row: purchase,
    opens: 'purchaseCarQueryDetail',
    filter: [
      ...['申请单号', '申请单位', '品牌型号'].map((label) => typed(label)),
      ...[vehicleTypes, typed('发动机号'), engines, choice('动力类型', ['新能源', '燃油']), sources],
      ...[...appliedInFull, ...fullDays('购置时间'), submitted],
      choice('购置价格', ['10-15万元', '15-20万元']),
      choice('购置厂家', ['厂家1', '厂家2']),
    ],
  },
  dispositionCarList: {
    title: '处置车辆',
    row: disposal,
    opens: 'dispositionCarDetail',
    filter: [
      ...[typed('申请单位'), typed('车牌号'), ...appliedInFull, vehicleTypes, typed('车架号')],
      ...[choice('车辆标识', ['选项一', '选项二']), fuels, engines, disposed],
    ],
  },
  dispositionQueryList: {
    title: '处置查询',
    row: disposal,
    opens: 'dispositionQueryDetail',
    filter: [
      ...[typed('申请单位'), choice('单位性质', ['行政单位', '事业单位']), typed('车架号'), typed('车牌号')],
      ...[
        vehicleTypes,
        engines,
        fuels,
        disposed,
        ...appliedInFull,
        ...fullDays('处置时间'),
        typed('处置价格'),
      ],
      choice('处置公司', ['选项一', '选项二']),
    ],
  },
  carNoList: {
    title: '车辆办理上牌',
    row: [
      ['申请单号', '202009140001'],
      ['申请单位', unit],
      ['联系人', person],
      ['联系电话', mobile],
      ['申请时间', '2020-09-14'],
      ['品牌型号', '示例品牌'],
      ['状态', '未提交'],
    ],
    opens: 'assignmentCarNo',
    filter: [
      ...['申请单号', '申请部门', '品牌型号'].map((label) => typed(label)),
      ...[option('车辆类型'), typed('发动机号'), option('排气量'), option('动力类型'), option('资金来源')],
      ...[...applied, ...bought, choice('状态', ['已提交', '未提交'])],
      ...[choice('购置价格', ['50', '100', '200']), choice('至', ['50', '100', '200']), option('厂家')],
    ],
  },
  InsuranceoutList: {
    title: '出险记录',
    row: [
      ['订单号', '202009140001'],
      ['申请单位', unit],
      ['联系人', person],
      ['联系电话', mobile],
      ['申请时间', '2020-09-14'],
      ['状态', '未审批'],
    ],
    opens: 'Insuranceoutdetail',
    adds: 'Insuranceoutapply',
    filter: [
      ...[option('单位名称'), option('单位性质'), typed('车架号'), typed('车牌号'), option('保险公司')],
      ...[typed('保险单号'), ...days('出险时间')],
      choice('状态', ['未审批', '初审通过', '复审通过', '业务审批通过', '审批通过', '审批未通过'], '全部'),
    ],
    filters: 'anew',
  },
}
