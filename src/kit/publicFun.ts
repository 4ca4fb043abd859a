import dayjs from 'dayjs'
import { transform } from './coordinates'
import { publicFunOfNoScreen } from './demandedNames'
import { toast } from './showing/messages'

type DateValue = Date | string | number | null | undefined

const sevenDays = 7 * 24 * 60 * 60 * 1000
const chinaAheadOfUtc = 8 * 60 * 60 * 1000

/** Formats a date. Returns an invalid one unchanged. */
export function dateText(value: DateValue, pattern: string) {
  const date = dayjs(value)
  return value && date.isValid() ? date.format(pattern) : String(value || '')
}

/** Small functions that all features share. */
export const publicFun = {
  ...publicFunOfNoScreen,

  timeTypeChange2: (date: Date) => dayjs(date).format('YYYY-MM-DD HH:mm:ss'),
  formatTimeShort: (value: DateValue) => dateText(value, 'YYYY-MM-DD HH:mm'),

  /** Formats a time in China's time zone, whatever the time zone of the phone. */
  renderTime(value: DateValue) {
    const instant = value ? dayjs(value).valueOf() || 0 : 0
    return new Date(instant + chinaAheadOfUtc).toISOString().slice(0, 19).replace('T', ' ')
  },

  compareDate: (a: DateValue, b: DateValue) => dayjs(a ?? null).isAfter(b ?? null),
  compareTime: (a: string, b: string) => Boolean(a && b) && dayjs(a).isBefore(dayjs(b), 'second'),

  /** Returns true and shows an error if the period of a search is longer than seven days. */
  checkTimeInterval(begin: string, end: string) {
    const isTooLong = dayjs(end).diff(dayjs(begin)) > sevenDays
    if (isTooLong) toast.failed('查询间隔时间不能超过7天！')
    return isTooLong
  },

  /** Formats a date. In the pattern "YYYY-mm-dd HH:MM:SS", "mm" is the month and "MM" the minute. */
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
}
