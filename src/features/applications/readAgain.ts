import type { Lines } from '@/kit/showing/lines'
import { isSame, mapBody, type Reply } from '@/outside/backend'

/** 0 counts as a value, for example as a fee. */
const hasValue = (value: unknown) => (value ?? '') !== ''

/**
 * For the option `overwrites` of `write`. Returns a question for the user if the record was changed since it
 * was loaded; ignores values that are missing in one of the two responses.
 */
export const questionIfChanged = (read: Lines, again: Promise<Reply<Lines>>, subject = '申请内容') =>
  mapBody(again, (lines) => {
    const changed = lines
      .filter(
        ([, value], place) => [value, read[place]?.[1]].every(hasValue) && !isSame(value, read[place][1]),
      )
      .map(([label, value]) => `${label.replace(/[:：]$/, '')}：${value}`)
    return changed.length ? [`${subject}已有更新：`, ...changed, '是否提交？'].join('\n') : undefined
  })
