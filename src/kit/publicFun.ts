import dayjs from 'dayjs'
import { persistent } from '@/outside/storage'
import { transform } from './coordinates'
import { toast } from './showing/messages'

type DateValue = Date | string | number | null | undefined

const sevenDays = 7 * 24 * 60 * 60 * 1000
const chinaAheadOfUtc = 8 * 60 * 60 * 1000
const fiveMegabytes = 5 * 1024 * 1024

const useReasons: Record<string, string> = {
  1: '接待调研',
  2: '老干部服务',
  3: '机要通信',
  4: '重大突发事件',
  5: '跨部门会议或活动',
  6: '单位集体活动',
  7: '送取较多公务用品',
  8: '财务人员取送大额现金',
  9: '干部职工因病紧急送医',
  10: '特殊情况用车',
}

/** What is no date is shown as it came. */
export function dateText(value: DateValue, pattern: string) {
  const date = dayjs(value)
  return value && date.isValid() ? date.format(pattern) : String(value || '')
}

interface FlatNode {
  id: string | number
  pId: string | number
  name: string
}
export interface NestedNode {
  id: string | number
  name: string
  children: NestedNode[]
}

/**
 * Small functions that screens of every business share. Those that no screen uses belong to the system's
 * contract, which names them all.
 */
export const publicFun = {
  timeTypeChange: (date: Date) => dayjs(date).format('YYYY-MM-DD HH:mm'),
  timeTypeChange2: (date: Date) => dayjs(date).format('YYYY-MM-DD HH:mm:ss'),
  timeChange: (date: Date) => dayjs(date).format('YYYY/MM/DD HH:mm:ss'),
  formatTimeShort: (value: DateValue) => dateText(value, 'YYYY-MM-DD HH:mm'),

  /** China's time, wherever the phone is. */
  renderTime(value: DateValue) {
    const instant = value ? dayjs(value).valueOf() || 0 : 0
    return new Date(instant + chinaAheadOfUtc).toISOString().slice(0, 19).replace('T', ' ')
  },

  compareDate: (a: DateValue, b: DateValue) => dayjs(a ?? null).isAfter(b ?? null),
  compareTime: (a: string, b: string) => Boolean(a && b) && dayjs(a).isBefore(dayjs(b), 'second'),

  convertDateFromString(text: string) {
    if (!text) return undefined
    const [year, month, day] = text.split('-').map(Number)
    return new Date(year, month - 1, day)
  },

  /** Answers yes, and says so, when a search would span more than seven days. */
  checkTimeInterval(begin: string, end: string) {
    const isTooLong = dayjs(end).diff(dayjs(begin)) > sevenDays
    if (isTooLong) toast.failed('查询间隔时间不能超过7天！')
    return isTooLong
  },

  /** Tokens: runs of Y, m, d, H, M and S; the first run of each is replaced. */
  dateFormat(pattern: string, value: DateValue) {
    const date = dayjs(value)
    const parts: [RegExp, number][] = [
      [/Y+/, date.year()],
      [/m+/, date.month() + 1],
      [/d+/, date.date()],
      [/H+/, date.hour()],
      [/M+/, date.minute()],
      [/S+/, date.second()],
    ]
    return parts.reduce(
      (text, [token, number]) => text.replace(token, (run) => String(number).padStart(run.length, '0')),
      pattern,
    )
  },

  transform,

  beforeFileUpload(file: { name: string }) {
    const ending = file.name.slice(file.name.lastIndexOf('.') + 1).toLowerCase()
    const isAllowed = ['png', 'jpg', 'jpeg', 'pdf'].includes(ending)
    if (!isAllowed) toast.failed('上传文件只能是 jpg/jpeg/png/pdf 格式!')
    return isAllowed
  },

  beforePDFUpload(file: { type: string; size: number }) {
    const isPdf = file.type === 'application/pdf'
    const isSmall = file.size < fiveMegabytes
    if (!isPdf) toast.failed('上传附件只能是 pdf 格式!')
    else if (!isSmall) toast.failed('上传附件大小不能超过 5MB!')
    return isPdf && isSmall
  },

  useCarWhy: (code: string) => useReasons[code] ?? '',

  /** Takes the items out of the list; those whose parent is never found stay in it. */
  toTreeData(list: FlatNode[]) {
    const roots: NestedNode[] = []
    const placed = new Map<string, NestedNode>()
    for (let before = Infinity; list.length < before;) {
      before = list.length
      for (const item of list.splice(0)) {
        const siblings = String(item.pId) === '0' ? roots : placed.get(String(item.pId))?.children
        if (!siblings) {
          list.push(item)
          continue
        }
        const node = { id: item.id, name: item.name, children: [] }
        siblings.push(node)
        placed.set(String(item.id), node)
      }
    }
    return roots
  },

  timeFilter: (type: string, values: string[]) =>
    type === 'minute' ? values.filter((value) => Number(value) % 30 === 0) : values,

  judgeParentIsRoot: () => persistent.read('parentId') === '1',

  /** Removes the first element that equals the value. */
  removeFrom<Item>(list: Item[], value: Item) {
    const index = list.indexOf(value)
    if (index >= 0) list.splice(index, 1)
  },
}
