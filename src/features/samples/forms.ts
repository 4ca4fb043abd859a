import {
  type Button,
  choice,
  day,
  type Field,
  mobile,
  needed,
  person,
  pick,
  read,
  sampleText,
  typed,
  unit,
} from './fields'

interface SampleForm {
  title: string
  sections: { title?: string; note?: string; fields: Field[]; picture?: string }[]
  /** Kinds of costs with their total in whole yuan. */
  costs?: { title: string; names: string[]; waivable?: true; readonly?: true }
  /** Asks for a rating in stars, and for an opinion if the user gives fewer than four. */
  isRated?: true
  /** Label of the submit button, which only checks the required fields. */
  sendText?: string
  buttons?: Button[]
}

const frame = 'LSVAA000000000001'
const engine = 'AB123456'
const brand = '示例品牌'

const companies = ['第一分公司', '第二分公司', '第三分公司', '第四分公司']
const carClasses = ['轿车', '商务车', '客车(14-23)', '客车(33-35)', '客车(45)', '客车45以上']
const perTime: Field = { label: '时长单位：', value: '时', choices: ['时', '天'], is: 'marks' }
const place: Field = { label: '地区：', hint: '点击选择省市区', is: 'area' }

const company = [
  typed('公司名称', '请输入公司名称'),
  { ...typed('统一社会信用代码', '请输入统一社会信用代码'), is: 'secret' as const },
  typed('公司联系人', '请输入公司联系人'),
  typed('联系人手机号', '请输入手机号'),
  typed('显示顺序', '请输入显示顺序'),
  typed('公司地址', '请输入公司地址'),
]

/** Fields of a purchase. `isFilled` fills all of them with sample values. */
const purchased = (isFilled: boolean): SampleForm['sections'] => {
  const ask = (label: string, value: string, hint = `请输入${label}`) =>
    typed(label, hint, isFilled ? value : '')
  return [
    {
      title: '购置车辆',
      fields: [
        ask('申请单号', '20200910142723'),
        ask('申请时间', '2020-9-10 14:28'),
        typed('申请单位', '请输入购车单位', unit),
        typed('联系人', '请输入联系人', person),
        typed('联系人手机号', '请输入手机号', mobile),
        ask('品牌型号', brand),
        ask('车辆类型', '小轿车'),
        ask('价格', '15万元'),
        ask('排气量', '2.0'),
        ask('资金来源', '财政'),
        ask('车架号', frame),
        ask('发动机号', engine),
        isFilled ? ask('动力类型', '新能源') : choice('动力类型', ['燃油', '电动']),
        ask('车牌颜色', '白色'),
        ask('购置人员', '李*'),
        isFilled ? ask('购置人员手机号', mobile, '购置人员手机号') : ask('联系人手机号', '', '请输入手机号'),
      ],
    },
    {
      title: '购车信息',
      fields: [
        ask('购车厂家', '示例汽车公司'),
        ask('购置日期', '2020-9-14'),
        ask('联系人', person),
        ask('联系人手机号', mobile, '请输入手机号'),
      ],
      picture: '购车发票',
    },
  ]
}

const disposed = (isFilled: boolean): SampleForm['sections'] => {
  const ask = (label: string, value: string, hint = `请输入${label}`) => typed(label, hint, value)
  const later = (label: string, value: string, hint?: string) => ask(label, isFilled ? value : '', hint)
  return [
    {
      title: '处置车辆',
      fields: [
        ask('申请单号', sampleText),
        ask('申请时间', sampleText),
        ask('申请单位', unit, '请输入购车单位'),
        ask('联系人', person),
        ask('联系人手机号', mobile, '请输入手机号'),
        ask('车架号', frame),
        ask('车牌号', '示A·12345（蓝色）'),
        ask('车辆品牌', brand),
        ask('车辆类型', '小轿车'),
        ask('发动机号', engine),
        ask('车牌颜色', '白色'),
        ask('排气量', '2.0'),
        ask('动力类型', '燃油'),
        ask('车辆标识', '公务用车'),
        ask('行驶里程', '1万公里'),
        ask('购车时间', '2012-05-23'),
        ask('处置方式', '拍卖'),
      ],
    },
    {
      title: '处置信息',
      fields: [
        later('处置公司', '示例拍卖公司'),
        later('联系人', person),
        later('联系人手机号', mobile, '请输入手机号'),
        later('处置价格', '3万'),
        { ...day('', '点击选择处置日期', isFilled ? '2020-09-14' : ''), hasYear: true },
      ],
      picture: '证明材料',
    },
  ]
}

const claimed = ['车架号', '车牌号', '单位名称', '车辆使用人', '使用人手机号', '保险公司', '联系人']
const claim = [...claimed, '联系人手机号', '出险日期', '保险单号', '备注']
const claimCosts = ['人损出险费用', '车损出险费用', '物损出险费用']

export const forms: Record<string, SampleForm> = {
  oilApply: {
    title: '加油申请',
    sections: [{ fields: needed([typed('车牌号'), day('加油时间：', '点击选择日期')]) }],
    sendText: '立即提交',
  },
  oilReportPage: {
    title: '加油审批',
    sections: [
      {
        fields: [
          read('加油部门', '示例石油公司'),
          read('用车事由', '接待调研'),
          read('联系人', person),
          read('联系人手机号', '13800000000'),
          read('出发时间', '2020-09-14 08:30:00'),
          read('预计回场时间', '2020-09-14 12:30:00'),
          read('出发地点', '示例大院'),
          read('目的地点', '示例车站'),
          read('加油部门', '示例石油公司'),
          read('车牌号', '示A·12345'),
          read('备注', '途中加油'),
          { ...typed('审批意见', '请输入审批意见'), is: 'opinion' },
        ],
      },
    ],
    buttons: [{ text: '驳回' }, { text: '同意' }],
  },
  oilBackcountPage: {
    title: '加油回场',
    sections: [
      {
        fields: [
          read('车牌号', '示A·12345'),
          read('加油时间', '2020-09-14 09:30:00'),
          ...needed(
            ['加油升数', '加油卡号', '加油地点', '加油金额'].map((label) => typed(label, `请输入${label}`)),
          ),
        ],
      },
    ],
    sendText: '确认',
  },
  purchaseCarDetail: { title: '购置车辆详情', sections: purchased(false), buttons: [{ text: '立即提交' }] },
  purchaseCarQueryDetail: { title: '购置查询详情', sections: purchased(true) },
  dispositionCarDetail: { title: '处置车辆', sections: disposed(false), buttons: [{ text: '立即提交' }] },
  dispositionQueryDetail: {
    title: '处置查询详情',
    sections: disposed(true),
    buttons: [{ text: '立即提交' }],
  },
  assignmentCarNo: {
    title: '车辆办理上牌',
    sections: [
      {
        title: '购置车辆',
        fields: [
          ...['申请单号', '申请时间', '申请单位', '联系人', '联系人手机号', '品牌型号', '车辆类型', '价格'],
          ...[
            '排气量',
            '资金来源',
            '车架号',
            '发动机号',
            '动力类型',
            '车牌颜色',
            '购置人员',
            '购置人员手机号',
          ],
        ].map((label) => read(label)),
      },
      {
        title: '购车信息',
        fields: ['购车厂家', '购置日期', '联系人', '联系人手机号'].map((label) => read(label)),
        picture: '购车发票',
      },
    ],
    buttons: [{ text: '关闭', closes: true }],
  },
  Insurancedetail: {
    title: '保险费用填写',
    sections: [
      { fields: ['申请单号', '申请时间', '申请单位', '联系人', '联系人手机号'].map((label) => read(label)) },
      {
        title: '车辆信息',
        fields: [
          ...['车牌号', '车牌颜色', '车辆类型', '品牌型号', '车架号', '发动机号', '购车价格', '购车年限'],
        ].map((label) => read(label)),
      },
      { title: '保险信息', fields: ['保险公司', '购买险种', '费用', '备注'].map((label) => read(label)) },
      {
        title: '领导审批',
        fields: ['审批时间', '审批人员', '审批结果', '审批意见'].map((label) => read(label)),
      },
      {
        title: '保单信息',
        fields: [
          typed('保险单号'),
          typed('残值价格'),
          day('保险起始日期：', '保险起始日期'),
          day('保险截止日期:', '保险截止日期'),
          typed('备注'),
        ],
      },
    ],
    costs: {
      title: '保险费用明细表',
      names: [
        ...['车损险', '三责险', '车上人员险', '盗抢险', '玻璃险', '划痕险', '自燃险', '涉水险', '新增设备险'],
        ...['车辆损失扩展险', '设备、仪器损坏险'],
      ],
      waivable: true,
    },
    buttons: [{ text: '提交' }, { text: '重置', opens: 'passportapply', query: { id: '1' } }],
  },
  Insuranceoutapply: {
    title: '出险记录新增',
    sections: [{ title: '车辆信息', fields: claim.map((label) => typed(label)) }],
    costs: { title: '出险信息', names: claimCosts },
    buttons: [
      { text: '提交', opens: 'InsuranceoutList' },
      { text: '重置', empties: true },
    ],
  },
  Insuranceoutdetail: {
    title: '出险记录评价',
    sections: [{ title: '车辆信息', fields: claim.map((label) => read(label)) }],
    costs: { title: '出险信息', names: claimCosts, readonly: true },
    isRated: true,
    buttons: [{ text: '提交' }, { text: '取消', closes: true }],
  },
  rentCar: {
    title: '租赁用车申请',
    sections: [
      {
        fields: [
          typed('使用部门'),
          pick('联系人', '点击选择联系人', ['张*', '李*', '王*']),
          ...['联系人手机号', '用车人', '用车人手机号'].map((label) => typed(label)),
          day('出发时间：', '点击选择出发时间'),
          ...['报到地点', '目的地点'].map((label) => typed(label)),
          { ...typed('用车时长', '请输入用车时长'), required: true },
          perTime,
          { ...typed('用车人数', '请输入用车人数', '0'), required: true, unit: '人' },
          pick('用车事由', '点击选择用车事由', ['接待调研', '机要信息']),
          place,
          pick('车型', '车型', carClasses),
          pick('租赁公司', '租赁公司', companies),
          typed('备注'),
        ],
      },
    ],
    sendText: '提交',
  },
  rentCarMangerAdd: {
    title: '新增车辆',
    sections: [
      {
        title: '基本信息',
        fields: [
          ...needed([
            typed('车牌号', '请输入车牌号'),
            typed('ETC卡号', '请输入ETC卡号'),
            pick('终端类型', '点击选择终端类型', ['终端1', '终端2', '终端3']),
            typed('终端序列', '请输入终端序列'),
            typed('通讯卡号', '请输入通讯卡号'),
            pick('车牌颜色', '点击选择车牌颜色', ['红', '白', '灰']),
            pick('租赁单位', '点击选择租赁单位', companies),
            typed('发动机编号', '请输入发动机编号'),
            typed('车架号', '请输入车架号'),
            pick('车辆类型', '点击选择车辆类型', carClasses),
            typed('座位数', '请输入座位数', '5'),
          ]),
          { label: '是否新能源车：', value: '是', choices: ['是', '否'], is: 'marks' },
          ...needed([
            pick('排气量', '点击选择排气量', ['1.5L', '2.0L', '2.5L'], '1.5L'),
            pick('使用性质', '点击选择使用性质', ['商务车', '货车', '家用车'], '商务车'),
            pick('车辆标识', '点击选择车辆标识', ['正常', '危险'], '正常'),
            { ...typed('购置价格', '请输入购置价格', '0'), unit: '万元' },
          ]),
          { label: '含购置税：', value: '是', choices: ['是', '否'], is: 'marks' },
          ...needed([
            typed('品牌型号', '请输入品牌型号'),
            day('登记时间：', '点击选择登记时间'),
            typed('排序', '请输入排序', '1'),
          ]),
          { label: '车身照片', is: 'pictures' },
          { label: '驾驶证照', is: 'pictures' },
          ...needed([typed('用车时长', '请输入用车时长')]),
          perTime,
          ...needed([{ ...typed('用车人数', '请输入用车人数', '0'), unit: '人' }, place]),
        ],
      },
    ],
    sendText: '提交',
  },
  addCompany: { title: '新增公司', sections: [{ fields: needed(company) }], sendText: '提交' },
  editCompany: {
    title: '查看公司',
    sections: [{ fields: company }],
    buttons: [{ text: '删除' }, { text: '修改' }],
  },
  overproofReportSelectEdit: {
    title: '超标查询详情',
    sections: [
      {
        fields: [
          ...[
            '申请单号',
            '申请时间',
            '申请单位',
            '联系人',
            '联系人手机号',
            '车辆总数',
            '车辆编制数',
            '人员编制数',
          ],
          ...['超标准事项', '申请事由', '主管单位意见'],
        ].map((label) => read(label, '')),
        picture: '申请函',
      },
      { fields: [], picture: '超标准证明材料' },
      ...['省公车处综合业务处理人员', '省公车处副处'].map((title) => ({
        title,
        fields: [read('审批结果', ''), typed('审批意见')],
      })),
    ],
  },
}
