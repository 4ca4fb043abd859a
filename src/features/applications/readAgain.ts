import type { Lines } from '@/kit/showing/lines'
import { partOf, type Reply } from '@/outside/backend'

/** The older pages name no task, so whoever decides there could pass what nobody has read: for `overwrites` of `write`. */
export const questionIfChanged = (read: Lines, again: Promise<Reply<Lines>>) =>
  partOf(again, (lines) => {
    const changed = lines
      .filter(([, value], place) => (value ?? '') !== (read[place]?.[1] ?? ''))
      .map(([label, value]) => `${label.replace(/[:：]$/, '')}：${value || '无'}`)
    return changed.length ? ['申请内容已有更新：', ...changed, '是否提交？'].join('\n') : undefined
  })
