import dayjs from 'dayjs'

/**
 * What a rule says to a day or a time. A text refuses it and leaves the picker open; `emptied` empties the field
 * and closes the picker, unless it `staysOpen`; nothing takes it. A rule only answers: pickers also ask it where to open.
 */
export type Verdict = string | { emptied: string; staysOpen?: true } | false | undefined

/**
 * Looks at a period of which one end was just picked, or which a filter is about to search for; an end may be
 * empty.
 */
export type RangeRule = (from: string, to: string, asked: 'from' | 'to' | 'search') => Verdict

/** The end is not before the start. */
export const inOrder =
  (lateStart = '开始时间不能大于结束时间！', earlyEnd = '结束时间不能小于开始时间！'): RangeRule =>
  (from, to, asked) =>
    Boolean(from && to) && from > to && (asked === 'from' ? lateStart : earlyEnd)

/** Searching also takes an end for a start; `about` names the time. */
export const endGiven =
  (about = '', rule = inOrder()): RangeRule =>
  (from, to, asked) =>
    asked === 'search' && from && !to ? `${about}结束时间不能为空！` : rule(from, to, asked)

/** Searching takes both ends or none. */
export const bothGiven =
  (rule = inOrder()): RangeRule =>
  (from, to, asked) =>
    asked === 'search' && to && !from ? '开始时间不能为空！' : endGiven('', rule)(from, to, asked)

/** Refuses a longer period, which has gone by its rule. */
export const within =
  (days: number, text: string, rule = inOrder()): RangeRule =>
  (from, to, asked) =>
    rule(from, to, asked) || (Boolean(from && to) && dayjs(to).diff(from, 'day') > days && text)

/** Looks at the end only, which needs a start and is emptied when it does not fit; `about` names the time. */
export const endFollows =
  (about: string): RangeRule =>
  (from, to, asked) => {
    if (asked !== 'to') return undefined
    if (!from) return { emptied: `${about}开始时间不能为空！` }
    return to < from && { emptied: `${about}结束时间不能小于${about}开始时间！` }
  }
/** The same, and searching takes no start without an end. */
export const endFits = (about: string) => endGiven(about, endFollows(about))

/** The days may be picked in any order, and are compared only when they are searched for. */
export const orderedInTheEnd: RangeRule = (from, to, asked) =>
  asked === 'search' && Boolean(to) && from > to && '开始时间不可大于结束时间'

export const anyOrder: RangeRule = () => undefined
