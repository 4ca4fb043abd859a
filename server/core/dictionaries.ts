/*
 * Answers requests for code lists and for a small table of settings. The labels are written down
 * by dictionary name; at load they become lists of entries keyed by the type that a request sends.
 * Code that knows a name reads them through `dictionary` and `labelOf`, while types from requests
 * go through `entriesOf`, which refuses unknown ones. The settings are rows in a table of the
 * platform, and `seed` adds the first four.
 */
import type { DictionaryEntry, PelDictionaryEntry } from '../../src/kit/reading/dictionary.ts'
import type { DictionaryName } from '../../src/outside/dictionaryTypes.ts'
import { withCode0 } from './endpoints.ts'
import type { Area } from './platform.ts'
import { criteria, formPage } from './queries.ts'
import { defineTable } from './records.ts'
import { Refusal } from './refusal.ts'
import { everybody } from './rights.ts'

/**
 * The record form is for codes that an array can't give: those with gaps, such as 1 to 9 and then
 * 12, and those that start at 0, 5 or 101.
 */
type Texts = string[] | Record<string, string>

/** Dictionary types as requests send them: numbers to the main backend, strings to the pel service. */
const types = {
  plateColours: 14,
  vehicleTypes: 17,
  useNatures: 18,
  powerTypes: 19,
  unitNatures: 25,
  unitLevels: 29,
  fenceAlarmTypes: 31,
  fenceShapes: 32,
  trafficViolations: 33,
  energyTypes: 34,
  tripStatuses: 35,
  useReasons: 36,
  insuranceTypes: 38,
  alarmTypes: 39,
  supervisionProblems: 42,
  supervisionHandlings: 43,
  leaseReasons: 46,
  applicationStages: 48,

  pelPlateColours: 'cpys',
  pelVehicleTypes: 'cllx',
  pelUseNatures: 'syxz',
  pelPowerTypes: 'dllx',
  pelDisplacements: 'discharge',
  pelMarkings: 'clbs',
  pelAcquisitions: 'qdfs',
  pelPriceBands: 'prices',
  pelDisposals: 'czfs',
  pelPassStages: 'txzspzt',
  pelPassStatuses: 'cxlbzt',
  pelDispatchStatuses: 'pczt',
  pelReturnStatuses: 'hczt',
  pelRatingStatuses: 'pjzt',
  pelAdjustmentLevels: 'bztzlc',
} satisfies Record<DictionaryName, number | string>

/** Labels by code. The codes of an array start at 1. */
const dictionaries = {
  plateColours: ['蓝牌', '黄牌', '白牌', '黑牌', '绿牌', '黄绿牌', '农黄牌', '其他'],
  vehicleTypes: ['轿车', '越野车', '商务车', '中型客车', '大型客车', '皮卡', '货车', '特种专业技术用车'],
  useNatures: {
    1: '机要通信用车',
    2: '应急保障用车',
    3: '执法执勤用车',
    4: '特种专业技术用车',
    5: '离退休干部用车',
    6: '其他公务用车',
    7: '调研用车',
    8: '接待用车',
    9: '实物保障用车',
    12: '综合保障用车',
  },
  powerTypes: ['汽油', '柴油', '纯电动', '油电混合'],
  unitNatures: [
    '党政机关',
    '参公事业单位',
    '参公群团组织',
    '公益一类事业单位',
    '公益二类事业单位',
    '经营类事业单位',
    '未分类事业单位',
  ],
  unitLevels: ['省级', '市级', '县级', '乡镇级'],
  fenceAlarmTypes: ['驶入报警', '驶出报警', '驶入驶出报警'],
  fenceShapes: ['长方形', '多边形', '圆形', '行政区域'],
  trafficViolations: ['超速', '闯红灯', '违反道路标识', '违停', '其他'],
  energyTypes: ['92号汽油', '95号汽油', '0号柴油', '充电'],
  tripStatuses: {
    0: '未审批',
    1: '已审批',
    2: '已退回',
    3: '待分派车队',
    4: '待派车',
    5: '已派车',
    6: '已回场',
    7: '已取消',
    8: '已终止',
    9: '已评价',
  },
  useReasons: [
    '接待调研',
    '老干部服务',
    '机要通信',
    '重大突发事件',
    '跨部门会议或活动',
    '单位集体活动',
    '送取较多公务用品',
    '财务人员取送大额现金',
    '干部职工因病紧急送医',
    '特殊情况用车',
  ],
  insuranceTypes: ['交强险', '车辆损失险', '第三者责任险', '车上人员责任险', '盗抢险'],
  alarmTypes: {
    101: '无单派车预警',
    102: '超速预警',
    103: '节假日用车预警',
    104: '非工作时间用车预警',
    105: '电子围栏预警',
    106: '终端离线预警',
    107: '疲劳驾驶预警',
  },
  supervisionProblems: ['公车私用', '违规停放', '未按规定派车', '未喷涂标识', '费用报销不规范', '其他'],
  supervisionHandlings: ['批评教育', '责令整改', '通报批评', '移交纪检监察', '其他'],
  leaseReasons: ['会议保障', '接待调研', '集体活动', '下乡检查指导', '应急保障', '其他'],
  applicationStages: {
    0: '待业务处理人员处理',
    1: '待业务审核员审核',
    2: '待业务审批人审批',
    3: '待业务处理人员确认',
    4: '未通过',
    5: '审批通过',
    6: '待申请人处理',
  },
} satisfies Partial<Record<DictionaryName, Texts>>

/** Both backends have the same vehicles, so the dictionaries about vehicles share their codes. */
const pelDictionaries = {
  pelPlateColours: dictionaries.plateColours,
  pelVehicleTypes: dictionaries.vehicleTypes,
  pelUseNatures: dictionaries.useNatures,
  pelPowerTypes: dictionaries.powerTypes,
  pelDisplacements: ['1.6升及以下', '1.6升至1.8升', '1.8升至2.5升', '2.5升以上'],
  pelMarkings: ['已喷涂', '未喷涂'],
  pelAcquisitions: ['购置', '调拨', '接受捐赠'],
  pelPriceBands: ['12万元及以下', '12万元至18万元', '18万元至25万元', '25万元以上'],
  pelDisposals: ['报废', '拍卖', '调拨'],
  pelPassStages: { 5: '待业务处理人员审批', 6: '待业务审核', 7: '待业务审批', 8: '待业务处理人员确认' },
  pelPassStatuses: ['审批中', '已通过', '已驳回'],
  pelDispatchStatuses: { 0: '待分派', 1: '部分分派', 2: '已分派', 3: '已终止' },
  pelReturnStatuses: { 0: '未回场', 1: '已回场', 2: '部分回场' },
  pelRatingStatuses: { 0: '未评价', 1: '已评价', 2: '部分评价' },
  pelAdjustmentLevels: ['业务审批人', '领导'],
}

/**
 * The annotation makes type checking fail if a `DictionaryName` has labels in neither object.
 * `dictionaries` alone is only checked as a partial record.
 */
const allTexts: Record<DictionaryName, Texts> = { ...dictionaries, ...pelDictionaries }
/**
 * Built once at load. Callers of `dictionary` share these arrays, so a caller must copy one before
 * sorting or changing it.
 */
const entries = Object.fromEntries(
  Object.entries(allTexts).map(([name, texts]) => {
    // `Object.entries` numbers an array from "0", so 1 is added: 蓝牌, the first of `plateColours`,
    // gets "1". The keys of a record already are the codes, so "12" in `useNatures` stays "12".
    const first = Array.isArray(texts) ? 1 : 0
    // `dicOrder` is the position, not the code. Integer keys come out in ascending order wherever
    // they are written, so code 12 of `useNatures` has index 9 and order 10.
    const entry = ([code, dicDisplay]: [string, string], index: number) =>
      ({
        dicValue: String(Number(code) + first),
        dicDisplay,
        dicOrder: index + 1,
      }) satisfies DictionaryEntry
    // As a property key, the number 14 becomes "14" and so matches the text in a query. If two
    // names had the same type, the later list would replace the earlier one.
    return [types[name as DictionaryName], Object.entries(texts).map(entry)]
  }),
)
export const dictionary = (name: DictionaryName) => entries[types[name]]

/** Returns the label of a code, or the value itself if it is no code. */
export function labelOf(name: DictionaryName, code: unknown): string {
  // Codes are compared as text, so 2 and "2" both give 黄牌 for `plateColours`.
  const entry = dictionary(name).find(({ dicValue }) => dicValue === String(code))
  // Without a match, 99 gives "99", but null and undefined give an empty string.
  return entry?.dicDisplay ?? String(code ?? '')
}

/** Refuses an unknown type. An empty list would hide the mistake behind an empty picker. */
function entriesOf(type: string) {
  // `hasOwn` ignores inherited names, so "constructor" is refused like other unknown types. An
  // undefined type is refused too.
  if (!Object.hasOwn(entries, type)) throw new Refusal(`没有这个字典：${type}`, 404)
  return entries[type]
}

interface Setting {
  moduleName: string
  sValue: string
  createdon: string
  deleteflag: string
}

export const settings = defineTable<Setting>('settings', 'moduleName')

/**
 * The alarm setting holds labels, not codes: those of 101 to 105 in `alarmTypes`, joined by
 * commas. Rewording a label there doesn't change this text.
 */
const firstSettings = {
  是否需要车队分派: '1',
  是否需要自备用车等其他用车: '1',
  租赁流程类型: '1',
  异常告警类型: '无单派车预警,超速预警,节假日用车预警,非工作时间用车预警,电子围栏预警',
}

export const lookups: Area = {
  serve(platform) {
    platform.get('/api/getDicByType', everybody, ({ query }) => entriesOf(query.dicType), withCode0)
    platform.postForm('GroupManage/getDepartmenttype.aspx', everybody, ({ body }) => {
      // Hides the module's `types` inside this handler: here it is the list of entries for
      // `unitNatures`.
      const types = dictionary('unitNatures')
      const row = ({ dicValue, dicDisplay }: DictionaryEntry) => ({
        DICTVALUE: dicValue,
        DESCRIPTION: dicDisplay,
      })
      return formPage(types.map(row), body)
    })
    // The list is returned under the requested type itself: "cpys" gives an object whose `cpys`
    // starts with code "1" and name 蓝牌.
    platform.pel('dicNoPageByTypes', everybody, ({ query: { dicTypes } }) => ({
      object: {
        [dicTypes]: entriesOf(dicTypes).map(({ dicValue, dicDisplay }): PelDictionaryEntry => ({
          sysdict_code: dicValue,
          sysdict_name: dicDisplay,
        })),
      },
    }))
    // The query parameter is all lower case, unlike the field `moduleName` that is the table's
    // key.
    platform.get('/api/getTalSettingssList', everybody, ({ query }) =>
      settings(platform).find(query.modulename),
    )
    platform.get('/api/talSettingssByCriteria', everybody, ({ query }) =>
      criteria(settings(platform).rows, query),
    )
  },
  seed(platform) {
    for (const [moduleName, sValue] of Object.entries(firstSettings)) {
      settings(platform).add({ moduleName, sValue, createdon: platform.time(), deleteflag: '0' })
    }
  },
}
