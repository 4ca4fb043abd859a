import type { Lines } from '@/kit/showing/lines'
import { isSame, partOf, type Reply } from '@/outside/backend'

/** A fee of 0 is told, too. */
const isTold = (value: unknown) => (value ?? '') !== ''

/**
 * The older pages name no task, so whoever decides there could pass what nobody has read: for `overwrites` of `write`. Not
 * every page tells all of a record, so only what was told both times can have changed.
 */
export const questionIfChanged = (read: Lines, again: Promise<Reply<Lines>>, subject = '申请内容') =>
  partOf(again, (lines) => {
    const changed = lines
      .filter(([, value], place) => [value, read[place]?.[1]].every(isTold) && !isSame(value, read[place][1]))
      .map(([label, value]) => `${label.replace(/[:：]$/, '')}：${value}`)
    return changed.length ? [`${subject}已有更新：`, ...changed, '是否提交？'].join('\n') : undefined
  })
