import dayjs from 'dayjs'

/**
 * Result of checking a date or time. A string is an error and keeps the picker open. `emptied` is an error
 * that also clears the field and closes the picker, unless `staysOpen` is set. Other results accept the
 * value.
 */
export type Verdict = string | { emptied: string; staysOpen?: true } | false | undefined

/**
 * Checks a period. `asked` is the end that was just selected, or "search" before a search. Has no side
 * effects, because `TimeField` also calls it to find a time at which to open.
 */
export type RangeRule = (from: string, to: string, asked: 'from' | 'to' | 'search') => Verdict

/** Rejects an end before the start. */
export const inOrder =
  (lateStart = '开始时间不能大于结束时间！', earlyEnd = '结束时间不能小于开始时间！'): RangeRule =>
  (from, to, asked) =>
    Boolean(from && to) && from > to && (asked === 'from' ? lateStart : earlyEnd)

/** Like `rule`, but a search with a start also needs an end. `about` is the name of the time in messages. */
export const endRequired =
  (about = '', rule = inOrder()): RangeRule =>
  (from, to, asked) =>
    asked === 'search' && from && !to ? `${about}结束时间不能为空！` : rule(from, to, asked)

/** Like `rule`, but a search needs both ends or none. */
export const bothOrNone =
  (rule = inOrder()): RangeRule =>
  (from, to, asked) =>
    asked === 'search' && to && !from ? '开始时间不能为空！' : endRequired('', rule)(from, to, asked)

/** Like `rule`, but also rejects a period of more than `days` days. `text` is the error message. */
export const within =
  (days: number, text: string, rule = inOrder()): RangeRule =>
  (from, to, asked) =>
    rule(from, to, asked) || (Boolean(from && to) && dayjs(to).diff(from, 'day') > days && text)

/** Checks only the end. Clears it if there is no start, or if it is before the start. */
export const endAfterStart =
  (about: string): RangeRule =>
  (from, to, asked) => {
    if (asked !== 'to') return undefined
    if (!from) return { emptied: `${about}开始时间不能为空！` }
    return to < from && { emptied: `${about}结束时间不能小于${about}开始时间！` }
  }
/** Like `endAfterStart`, but a search with a start also needs an end. */
export const requiredEndAfterStart = (about: string) => endRequired(about, endAfterStart(about))

/** Compares the days only before a search, so that the user can select them in any order. */
export const inOrderOnSearch: RangeRule = (from, to, asked) =>
  asked === 'search' && Boolean(to) && from > to && '开始时间不可大于结束时间'

export const anyOrder: RangeRule = () => undefined
