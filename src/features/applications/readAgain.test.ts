import { expect, test } from 'vitest'
import type { Lines } from '@/kit/showing/lines'
import { questionIfChanged } from './readAgain'

test.each<[string, Lines, Lines, string | undefined]>([
  ['a number as a text', [['车辆总数', 12]], [['车辆总数', '12']], undefined],
  ['what a list does not tell', [['申请理由', '']], [['申请理由', '山区调研']], undefined],
  ['what a detail does not tell', [['申请理由', '山区调研']], [['申请理由', undefined]], undefined],
  [
    'a fee where there was none',
    [['住宿费(元)：', 0]],
    [['住宿费(元)：', 333]],
    '申请内容已有更新：\n住宿费(元)：333\n是否提交？',
  ],
  [
    'a correction',
    [['车牌号：', '赣A1']],
    [['车牌号：', '赣A2']],
    '申请内容已有更新：\n车牌号：赣A2\n是否提交？',
  ],
])('%s', async (_, read, now, question) => {
  const reply = await questionIfChanged(read, Promise.resolve({ ok: true, body: now }))
  expect(reply.ok && reply.body).toBe(question)
})
